import type { SpecialOrder, SpecialOrderStatus } from './specialOrders.ts';

type Taken = [
  number: number,
  hoursAgo: number,
  status: SpecialOrderStatus,
  customerName: string,
  customerPhone: string,
  description: string,
  more?: Partial<SpecialOrder> & { depositCents?: number },
];

/** One in each state; some with a deposit, and one for a piece that lies in the showcase. */
const taken: Taken[] = [
  [203, 1020, 'CANCELLED', 'Marco Rossi', '+41 76 555 80 02', 'Ohrhänger Aquamarin', { targetCents: 34000 }],
  [
    204,
    970,
    'PICKED_UP',
    'Lüthi-Baumgartner',
    '',
    'Wecker mit Leuchtziffern',
    { targetCents: 8900, orderId: 'earlier' },
  ],
  [205, 800, 'ARRIVED', 'Jean-Christophe de Montmollin', '+41 32 555 18 40', 'Ersatzglied zu Armband Edelstahl'],
  [
    207,
    700,
    'ARRIVED',
    'Aleksandra Stojanović',
    '+41 78 555 14 33',
    'Collier Weissgold 750 mit Tahitiperle, 45 cm',
    {
      targetCents: 90000,
      depositCents: 30000,
      notes: 'Geschenk zum 40. Geburtstag, bitte nicht auf den Anrufbeantworter sprechen',
    },
  ],
  [
    208,
    220,
    'ORDERED',
    'Familie Wyss',
    '+41 79 555 66 08',
    'Taufkette Gelbgold 750 mit Schutzengel, 38 cm',
    { targetCents: 42000 },
  ],
  [
    210,
    30,
    'ORDERED',
    'Nina Baumann',
    '+41 79 555 21 14',
    'Solitärring Weissgold 750, Weite auf 53 ändern',
    { targetCents: 489000, kind: 'LAYAWAY', productId: 'solitaerring', reservedQty: 1 },
  ],
  [
    211,
    5,
    'ORDERED',
    'Marco Rossi',
    '+41 76 555 80 02',
    'Feingoldgranulat 999.9, 20 g für eine Anfertigung',
    { targetCents: 198000, kind: 'LAYAWAY', productId: 'feingoldgranulat', reservedQty: 20 },
  ],
  [
    212,
    4,
    'ORDERED',
    'Annemarie Schwarzenberger-Zurbriggen',
    '+41 44 555 12 70',
    'Trauringe Platin 950, Grössen 54 und 62, Gravur innen «12.5.2027»',
    { targetCents: 386000, depositCents: 100000 },
  ],
];

const HOUR = 3_600_000;

export const firstSpecialOrders = (now: number): SpecialOrder[] =>
  taken.map(([number, hoursAgo, status, customerName, customerPhone, description, more = {}]) => {
    const { depositCents, ...fields } = more;
    const at = (hours: number): string => new Date(now - hours * HOUR).toISOString();
    const createdAt = at(hoursAgo);
    return {
      id: `special-${number}`,
      specialNumber: `SB-${number}`,
      kind: 'ORDER',
      status,
      customerName,
      customerPhone: customerPhone || null,
      customerEmail: 'kundschaft@example.ch',
      description,
      createdAt,
      deposits: depositCents ? [{ orderId: 'earlier', cents: depositCents }] : [],
      statusLog: [
        { status: 'ORDERED', at: createdAt, by: 'Sandra Keller' },
        ...(depositCents ? [{ status: 'DEPOSIT' as const, at: at(hoursAgo - 0.1), by: 'Sandra Keller' }] : []),
        ...(status === 'ORDERED' ? [] : [{ status, at: at(hoursAgo / 2), by: 'Luca Brunner' }]),
      ],
      ...fields,
    };
  });
