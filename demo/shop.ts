import type { Server } from 'socket.io';
import { type Features, features } from './features.ts';
import { type Category, menu } from './menu.ts';
import { type PaymentType, paymentTypes } from './paymentTypes.ts';
import { type PromotionRecord, promotions } from './promotions.ts';
import type { RegisterLock } from './registerLock.ts';
import { type StaffMember, staff } from './staff.ts';
import { type TaxRate, taxRates } from './taxRates.ts';

/** What the shop gets from the world around it. */
interface World {
  /** Where the service is reached. */
  url: string;
  /** What is emitted here reaches every signed-in register. */
  events: Server;
  now: () => number;
  random: () => number;
}

/** Everything that the demonstration shop knows. Tests may read and change it. */
export interface Shop extends World {
  /** A new id, unlike any other. */
  id: () => string;
  staff: StaffMember[];
  /** Session token to staff id. */
  sessions: Record<string, string>;
  /** Codes that wait to be typed after the password. */
  secondFactors: Record<string, { code: string; staffId: string }>;
  /** Registers that wait to be let in by phone, and until when. */
  loginSessions: Record<string, number>;
  lock: RegisterLock;
  features: Features;
  menu: Category[];
  taxRates: TaxRate[];
  paymentTypes: PaymentType[];
  promotions: PromotionRecord[];
}

export const createShop = (world: World): Shop => ({
  ...world,
  id: () => Array.from({ length: 20 }, () => Math.floor(world.random() * 36).toString(36)).join(''),
  // Each shop has records of its own, so that what one test changes never reaches another.
  ...structuredClone({ staff, features, menu, taxRates, paymentTypes, promotions }),
  sessions: {},
  secondFactors: {},
  loginSessions: {},
  lock: { locked: false, lockReason: null, reopenAllowedAt: null },
});
