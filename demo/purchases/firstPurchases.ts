/*
 * Builds a short list of past purchases, dated back from the given time so that they look recent
 * whenever the demo starts. The helpers item, seller and withCard shape the entries of bought, and
 * firstPurchases lays each one over a set of defaults. What an entry brings in its last place wins
 * over these defaults, for example a bank payout or a cancellation.
 */
import type { Metal, Purchase, PurchaseItem } from './purchase.ts';

const DAY = 86_400_000;

const item = (
  description: string,
  metal: Metal,
  fineness: number,
  grossGrams: number,
  pricePerGramCents: number | null,
  agreedCents = 0,
): PurchaseItem => {
  // Grams times per mille gives milligrams of fine metal, rounded to whole ones before the
  // division. The cutlery has 1240 × 800 = 992000 mg, so 992 g, and at 131 a gram it costs 129952
  // Rappen.
  const fineGrams = Math.round(grossGrams * fineness) / 1000;
  // A price of null means that the amount was agreed; agreedCents counts in that case alone.
  const amountCents = pricePerGramCents === null ? agreedCents : Math.round(fineGrams * pricePerGramCents);
  return { description, metal, fineness, grossGrams, fineGrams, pricePerGramCents, amountCents, stones: null };
};

type Seller = Pick<Purchase, 'sellerName' | 'sellerStreet' | 'sellerPostalCode' | 'sellerCity'>;

const seller = (sellerName: string, sellerStreet: string, sellerPostalCode: string, sellerCity: string): Seller => ({
  sellerName,
  sellerStreet,
  sellerPostalCode,
  sellerCity,
});

const withCard = (sellerIdNumber: string, sellerIdIssuer: string) => ({
  sellerIdType: 'ID_CARD',
  sellerIdNumber,
  sellerIdIssuer,
  idVerified: true,
});

/**
 * Oldest first, since the numbers rise with the place in the list, from A-0315 to A-0318. The
 * first entry pays 112000 Rappen in cash, above the threshold of 100000, and therefore carries an
 * identity card.
 */
const bought: [daysAgo: number, who: Seller, items: PurchaseItem[], more?: Partial<Purchase>][] = [
  [
    16,
    seller('Kurt Hofstetter', 'Seestrasse 9', '8640', 'Rapperswil-Jona'),
    [item('Vreneli 20 Franken, 2 Stück', 'GOLD', 900, 12.9, null, 112_000)],
    withCard('E2290815', 'Kt. St. Gallen'),
  ],
  [
    10,
    seller('Erbengemeinschaft Hürlimann', 'Im Wiesengrund 4', '8604', 'Volketswil'),
    [
      item('Besteck 24-teilig', 'SILVER', 800, 1240, 131),
      item('Goldkette, Verschluss defekt', 'GOLD', 750, 48.2, 10310),
    ],
    {
      ...withCard('X8830127', 'Kt. Zürich'),
      payoutMethod: 'BANK',
      payoutIban: 'CH93 0076 2011 6238 5295 7',
      notes: 'Nachlass der Mutter',
    },
  ],
  [
    3,
    seller('Aleksandra Stojanović', 'Bahnhofstrasse 31', '8600', 'Dübendorf'),
    [item('Ring', 'GOLD', 585, 6.8, 10395)],
  ],
  [
    2,
    seller('Kevin Wyss', 'Lindenweg 2', '8600', 'Dübendorf'),
    [item('Ohrstecker, einzeln', 'GOLD', 750, 0.8, 10395)],
    { status: 'CANCELLED', cancelReason: 'Verkäufer tritt zurück' },
  ],
];

/** What was bought before the books begin. */
export const firstPurchases = (now: number): Purchase[] =>
  bought.map(([daysAgo, who, items, more], index) => ({
    id: `purchase-${index + 1}`,
    purchaseNumber: `A-0${315 + index}`,
    status: 'PAID',
    totalCents: items.reduce((total, { amountCents }) => total + amountCents, 0),
    currency: 'CHF',
    createdAt: new Date(now - daysAgo * DAY).toISOString(),
    createdByName: 'Sandra Keller',
    ...who,
    sellerBirthDate: null,
    sellerIdType: null,
    sellerIdNumber: null,
    sellerIdIssuer: null,
    idVerified: false,
    posContactId: null,
    items,
    payoutMethod: 'CASH',
    payoutIban: null,
    notes: null,
    signedOnPaper: true,
    cancelReason: null,
    ...more,
  }));
