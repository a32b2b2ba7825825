import type { Repair, RepairStatus } from './repairs.ts';

type Taken = [
  number: number,
  hoursAgo: number,
  status: RepairStatus,
  customerName: string,
  customerPhone: string,
  objectLabel: string,
  defect: string,
  more?: Partial<Repair>,
];

/** Some in each state, with and without an estimate. */
const taken: Taken[] = [
  [1038, 650, 'CANCELLED', 'Wyss', '', 'Brosche', 'Nadel fehlt'],
  [
    1040,
    530,
    'PICKED_UP',
    'Hofstetter Kurt',
    '+41 52 555 30 18',
    'Taschenuhr',
    'Glas ersetzen',
    { orderId: 'earlier', estimateCents: 6500 },
  ],
  [
    1041,
    500,
    'READY',
    'Turnverein Oberwil',
    '+41 52 555 61 20',
    'Pokal',
    'Gravur nachziehen: «1. Rang, Kantonalturnfest»',
    { estimateCents: 4000 },
  ],
  [
    1042,
    480,
    'READY',
    'Annemarie Schwarzenberger-Zurbriggen',
    '+41 44 555 12 70',
    'Armbanduhr Automatik Edelstahl, Saphirglas',
    'Geht täglich 8 Minuten nach, Glas zerkratzt. Revision und neues Glas, Band belassen.',
    { serialNumber: '84-220917', accessories: 'Etui, Garantiekarte', estimateCents: 28500 },
  ],
  [
    1045,
    310,
    'READY',
    'Aleksandra Stojanović',
    '+41 78 555 14 33',
    'Armband Silber 925',
    'Glied löten',
    { accessories: 'Schmucketui' },
  ],
  [
    1048,
    95,
    'IN_PROGRESS',
    'Jean-Christophe de Montmollin',
    '+41 32 555 18 40',
    'Trauring Gelbgold 750, Gravur «12.5.1978»',
    'Enger machen von 58 auf 55, Gravur erhalten, polieren',
  ],
  [1049, 44, 'IN_PROGRESS', 'Brunner', '+41 79 555 40 11', 'Ohrstecker', 'Stift verbogen', { estimateCents: 2500 }],
  [
    1050,
    26,
    'ACCEPTED',
    'Lüthi-Baumgartner Verena',
    '+41 52 555 77 09',
    'Perlenkette',
    'Neu aufziehen, Verschluss Weissgold ersetzen',
    { estimateCents: 18000 },
  ],
  [1051, 3, 'ACCEPTED', 'Familie Zimmermann', '+41 52 555 24 65', 'Wanduhr Neuenburger Pendule', 'Schlägt nicht mehr'],
];

const HOUR = 3_600_000;
const ways: Record<RepairStatus, RepairStatus[]> = {
  ACCEPTED: ['ACCEPTED'],
  IN_PROGRESS: ['ACCEPTED', 'IN_PROGRESS'],
  READY: ['ACCEPTED', 'IN_PROGRESS', 'READY'],
  PICKED_UP: ['ACCEPTED', 'IN_PROGRESS', 'READY', 'PICKED_UP'],
  CANCELLED: ['ACCEPTED', 'CANCELLED'],
};

export const firstRepairs = (now: number): Repair[] =>
  taken.map(([number, hoursAgo, status, customerName, customerPhone, objectLabel, defect, more]) => ({
    id: `repair-${number}`,
    repairNumber: `REP-${number}`,
    status,
    customerName,
    customerPhone: customerPhone || null,
    customerEmail: 'kundschaft@example.ch',
    objectLabel,
    defect,
    createdAt: new Date(now - hoursAgo * HOUR).toISOString(),
    statusLog: ways[status].map((step, index) => ({
      status: step,
      at: new Date(now - (hoursAgo * HOUR) / (index + 1)).toISOString(),
      by: index ? 'Luca Brunner' : 'Sandra Keller',
    })),
    ...more,
  }));
