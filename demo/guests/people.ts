/** Somebody in the shop's card index, known by the phone number. */
export interface Contact {
  id: string;
  firstName: string | null;
  lastName: string;
  /**
   * As it was typed, for people to read.
   */
  phone: string;
  /** The same in the one form in which numbers are compared. */
  phoneE164: string;
  street: string | null;
  postalCode: string | null;
  city: string | null;
  email: string | null;
  notes: string | null;
}

/** Somebody who orders online, and may follow the shop there. */
export interface Account {
  id: string;
  name: string;
  email: string;
  phone: string;
  follows: boolean;
}

/** What somebody bought before the books begin. */
export interface PastOrder {
  id: string;
  /**
   * The only link to a contact, as past orders carry no contact id.
   */
  phone: string;
  orderNumber: string;
  /**
   * ISO text, which ordersOf sorts as it stands.
   */
  createdAt: string;
  status: 'COMPLETED' | 'CANCELLED';
  totalCents: number;
  /**
   * Names of products without quantities; the suggestions count how often each occurs.
   */
  goods: string[];
}

/** "+41795552114", however it is written; nothing for what is no number. */
export function comparablePhone(phone: string): string | undefined {
  // "(0)" goes as a whole: in "+41 (0)79" the zero would otherwise stay behind and spoil the
  // number. A leading 00 becomes a plus.
  const digits = phone.replace(/\(0\)|[\s\-./()]/g, '').replace(/^00/, '+');
  // "0795552114" and "795552114" both get +41 in front, while "41795552114" lacks only the plus
  // and gets it in the second step. What starts with a plus, as foreign numbers do, passes
  // unchanged.
  const number = digits.replace(/^0|^(?=[1-9])(?!41)/, '+41').replace(/^41/, '+41');
  // Letters or too few digits end here as undefined, so callers must not take two such results for
  // equal numbers.
  return /^\+\d{8,15}$/.test(number) ? number : undefined;
}

const nina = '+41 79 555 21 14';
const marco = '+41 76 555 80 02';
const claudia = '+41 78 555 63 90';
const jonas = '+41 79 555 37 45';

/** Who orders, books and writes. */
export const guests = [
  ['Nina Baumann', nina],
  ['Marco Rossi', marco],
  ['Claudia Steiner', claudia],
  ['Jonas Gerber', jonas],
] as const;

/** Nobody knows who this is. */
export const UNKNOWN_PHONE = '+41 52 555 70 31';

/**
 * phoneE164 is written out by hand here and must equal what comparablePhone makes of phone, or
 * neither search nor orders find the contact.
 */
export const contacts: Contact[] = [
  {
    id: 'kontakt-baumann',
    firstName: 'Nina',
    lastName: 'Baumann',
    phone: nina,
    phoneE164: '+41795552114',
    street: 'Marktgasse 14',
    postalCode: '8400',
    city: 'Winterthur',
    email: 'nina.baumann@example.ch',
    notes: 'Klingel defekt, bitte anrufen',
  },
  {
    id: 'kontakt-steiner',
    firstName: 'Claudia',
    lastName: 'Steiner',
    phone: claudia,
    phoneE164: '+41785556390',
    street: null,
    postalCode: '8405',
    city: 'Winterthur',
    email: null,
    notes: null,
  },
];

/**
 * Not the same people as in the card index: Marco and Jonas have an account but no card there,
 * Claudia a card but no account.
 */
export const accounts: Account[] = [
  { id: 'konto-baumann', name: 'Nina Baumann', email: 'nina.baumann@example.ch', phone: nina, follows: false },
  { id: 'konto-rossi', name: 'Marco Rossi', email: 'marco.rossi@example.ch', phone: marco, follows: true },
  { id: 'konto-gerber', name: 'Jonas Gerber', email: 'jonas.gerber@example.ch', phone: jonas, follows: true },
];

const DAY = 24 * 60 * 60_000;

/**
 * Dates count back from now. The days also make the order number, 4 days ago giving ORD-4986, so
 * each row needs a different number of days. The goods are copied because the const lists are
 * read-only.
 */
export const firstPastOrders = (now: number): PastOrder[] =>
  (
    [
      [nina, 4, 3450, ['Butterzopf', 'Rüeblitorte']],
      [nina, 13, 6200, ['Geschenkkorb', 'Butterzopf']],
      [nina, 27, 1480, ['Butterzopf', 'Café Crème']],
      [nina, 41, 2120, ['Zitronencake']],
      [claudia, 9, 1750, ['Pizza Margherita']],
      [marco, 6, 3800, ['Pizza Margherita', 'Mineralwasser']],
      [jonas, 20, 2650, ['Schinkensandwich', 'Orangensaft']],
    ] as const
  ).map(([phone, daysAgo, totalCents, goods], index) => ({
    id: `frueher-${index}`,
    phone,
    orderNumber: `ORD-${4990 - daysAgo}`,
    createdAt: new Date(now - daysAgo * DAY).toISOString(),
    status: 'COMPLETED' as const,
    totalCents,
    goods: [...goods],
  }));
