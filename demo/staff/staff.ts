/**
 * Keeps the people who can sign in at the demo shop and draws their pictures. The optional fields
 * steer the sign-in: `secondFactor` adds a code after the password, and without `pin` there is no
 * PIN login. `staffPicture` needs only name and PIN and builds its image anew at each call, so a
 * PIN set later appears the next time an account or the staff list is answered.
 */
export interface StaffMember {
  id: string;
  name: string;
  email: string;
  password: string;
  /** Asks for a code after the password. */
  secondFactor?: boolean;
  pin?: string;
  role: 'RESTAURANT_OWNER' | 'RESTAURANT_STAFF';
  permissions: Record<string, boolean>;
}

export const staff: StaffMember[] = [
  {
    id: 'sandra',
    name: 'Sandra Keller',
    email: 'sandra@sonnegg.example',
    password: 'gipfeli',
    pin: '1111',
    role: 'RESTAURANT_OWNER',
    permissions: {},
  },
  {
    id: 'luca',
    name: 'Luca Brunner',
    email: 'luca@sonnegg.example',
    password: 'gipfeli',
    secondFactor: true,
    pin: '2222',
    role: 'RESTAURANT_STAFF',
    permissions: {
      pos: true,
      orders: true,
      'pos.refund': true,
      'pos.reports': true,
      'pos.cash_skim': true,
      'pos.tab_writeoff': true,
      'pos.price_override': true,
      'pos.purchases': true,
    },
  },
  {
    id: 'aylin',
    name: 'Aylin Demir',
    email: 'aylin@sonnegg.example',
    password: 'gipfeli',
    pin: '3333',
    role: 'RESTAURANT_STAFF',
    permissions: { pos: true, orders: true, 'pos.refund': true },
  },
  {
    id: 'noah',
    name: 'Noah Favre',
    email: 'noah@sonnegg.example',
    password: 'gipfeli',
    pin: '4444',
    role: 'RESTAURANT_STAFF',
    permissions: { pos: true, 'pos.foreign_tables': false },
  },
];

const colours = ['#c2410c', '#1d4ed8', '#0f766e', '#7e22ce'];

/** A picture that tells the PIN, so that nobody has to look it up. */
export function staffPicture({ name, pin = 'ohne' }: StaffMember): string {
  // Each word shrinks to its first character and loses the space behind it: `Theke Eins` becomes
  // `TE`.
  const initials = name.replace(/(\S)\S*\s*/g, '$1');
  // The same name keeps its colour: 13 characters give 13 % 4 = 1, the second one.
  const colour = colours[name.length % colours.length];
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" font-family="sans-serif" font-weight="700" text-anchor="middle" fill="#fff"><rect width="100" height="100" fill="${colour}"/><text x="50" y="47" font-size="32">${initials}</text><text x="50" y="69" font-size="17">PIN ${pin}</text></svg>`;
  // Without the encoding, the `#` of the colours would start a URL fragment and cut the image off.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
