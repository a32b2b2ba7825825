import { namesNumber } from '../../cart/appointmentLinks.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { currentLocationId } from '../../service/api.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { createCustomItem } from '../../shop/products/customItem.ts';

/** What a line pays: a repair, a deposit for a special order, or the rest of its price. */
const PAYMENTS = ['repair', 'deposit', 'rest'] as const;

/** What a line of the cart charges, noted until its job has gone home. No two have the same product. */
export interface JobCharge {
  locationId: string;
  pays: (typeof PAYMENTS)[number];
  /** Of the repair or special order. */
  jobId: string;
  /** The same for people. */
  number: string;
  /** The line costs nothing: the repair is closed as one under warranty. */
  warranty?: true;
  /** A sale holds the line by these. */
  productId: string;
  name: string;
  /** When it went into the cart, by the service's clock. */
  at: number;
  /** Sales that have paid something else for the same job, and not this. */
  notIn: string[];
  /** The sale that has paid it, what staff call that, and what it has brought in for the job. */
  paidBy?: { id: string; label: string; cents: number };
  /** When this deposit was sent to its special order, and what had been paid for that before. */
  tried?: { at: number; beforeCents: number };
  /** The job knows of its sale. */
  told?: true;
}

function readCharge(stored: unknown): JobCharge | undefined {
  const fields = fieldsOf(stored);
  // A deposit that was noted before repairs were says less of itself.
  const { pays = 'deposit', jobId: job = fields.specialOrderId } = fields;
  const [jobId, productId] = [filledText(job), filledText(fields.productId)];
  const known = PAYMENTS.find((each) => each === pays);
  if (!known || !jobId || !productId || !Number.isFinite(fields.at)) return undefined;
  const [paidBy, tried] = [fieldsOf(fields.paidBy), fieldsOf(fields.tried)];
  return {
    locationId: String(fields.locationId ?? ''),
    pays: known,
    jobId,
    number: String(fields.number ?? ''),
    ...(fields.warranty === true && { warranty: true }),
    productId,
    name: String(fields.name ?? ''),
    at: Number(fields.at),
    notIn: Array.isArray(fields.notIn) ? fields.notIn.map(String) : [],
    ...(filledText(paidBy.id) && {
      paidBy: { id: String(paidBy.id), label: String(paidBy.label ?? ''), cents: amountOf(paidBy.cents) },
    }),
    ...(amountOf(tried.at) && { tried: { at: amountOf(tried.at), beforeCents: amountOf(tried.beforeCents) } }),
    ...(fields.told === true && { told: true }),
  };
}

export const jobCharges = storedList('pos_so_deposits_v1', readCharge);

/** Those of this location. */
export function chargesHere(): JobCharge[] {
  const locationId = currentLocationId() ?? '';
  return jobCharges.current().filter((charge) => charge.locationId === locationId);
}

/** These lines are taxed at the standard rate, whichever rates the location has. */
const STANDARD_RATE = 8.1;

/** Puts an amount into the cart, and notes what it pays. False when the cart takes nothing now, which it says itself. */
export function chargeInCart(
  charge: Pick<JobCharge, 'pays' | 'jobId' | 'number' | 'name' | 'warranty'>,
  cents: number,
): boolean {
  const name = useLanguageStore.getState().t('tax_standard');
  const taxRate = { id: '', locationId: '', name, rate: STANDARD_RATE, isDefault: false, isActive: true };
  const product = createCustomItem(charge.name, cents, taxRate);
  if (!useCartStore.getState().addItem(product)) return false;
  const locationId = currentLocationId() ?? '';
  const note = { ...charge, locationId, productId: product.id, at: serviceNow(), notIn: [] };
  // Whoever charges a repair after all has taken it for one under warranty before.
  void jobCharges.change((notes) => [...notes.filter((one) => !(one.warranty && one.jobId === note.jobId)), note]);
  return true;
}

/**
 * Whether money for a job lies in the cart: whoever wants to charge it once more has only looked something up. Its number
 * stands in the line's name, whatever the language, and also when another register has put it on a ticket.
 */
export const isBeingCharged = (number: string): boolean =>
  useCartStore.getState().items.some(({ product }) => product.basePriceCents > 0 && namesNumber(product.name, number));

/** It went home, or staff want to hear no more of its sale. */
export const forgetCharges = (jobId: string): Promise<boolean> =>
  jobCharges.change((notes) => notes.filter((note) => note.jobId !== jobId));
