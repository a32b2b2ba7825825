import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf, formatChf } from '../../money.ts';
import { ask } from '../../platform/ask.ts';
import { chargeInCart, isBeingCharged } from '../orderLink/jobCharges.ts';
import { soldCents } from '../orderLink/soldLines.ts';
import { printSlip, slipBusinessName } from '../slips/printSlip.ts';
import { buildSpecialOrderReceipt } from '../slips/specialOrderSlip.ts';
import { isCovered, restCents, type SpecialOrder } from './specialOrder.ts';
import type { SpecialOrdersVisit } from './specialOrdersVisit.ts';

/*
 * What staff do with a special order: it arrives, is paid in parts through the cart, and is picked up or cancelled.
 */

/** "rest": all that is left, and the goods go home. */
export type SpecialOrderPayment = 'deposit' | 'rest';

const confirmed = (title: string, text: string, kind?: 'destructive'): Promise<boolean> => {
  const { t } = useLanguageStore.getState();
  return ask(title, text, [
    { label: t('cancel'), kind: 'cancel', answers: false },
    { label: title, ...(kind && { kind }), answers: true },
  ]);
};

export const changeSoStatus = (visit: SpecialOrdersVisit, order: SpecialOrder, status: string): Promise<void> =>
  visit.occupied(() => visit.putStatus(order, status));

export const markSoPickedUp = (visit: SpecialOrdersVisit, order: SpecialOrder): Promise<void> =>
  visit.occupied(() => visit.putPickup(order));

/** All that the customer has paid: deposits, and the rest where there was one. */
async function paidCents(order: SpecialOrder): Promise<number> {
  const hasPaidRest = order.orderId && !isCovered(order);
  const rest = hasPaidRest ? ((await soldCents(order.orderId, order.specialNumber)) ?? restCents(order)) : 0;
  return amountOf(order.depositCents) + rest;
}

export const cancelSpecialOrder = (visit: SpecialOrdersVisit, order: SpecialOrder): Promise<void> =>
  visit.occupied(async () => {
    const { t } = useLanguageStore.getState();
    const paid = await paidCents(order);
    const text = [t('so_cancel_confirm'), paid > 0 && t('so_cancel_paid', { amount: formatChf(paid) })];
    if (await confirmed(t('repair_mark_cancelled'), text.filter(Boolean).join('\n\n'), 'destructive'))
      await visit.putStatus(order, 'CANCELLED');
  });

/** Puts a deposit or the rest into the cart, and goes there to charge it. */
export function addSpecialToCart(
  visit: SpecialOrdersVisit,
  order: SpecialOrder,
  cents: number,
  payment: SpecialOrderPayment,
  toSelling: () => void,
): void {
  const { id: jobId, specialNumber: number } = order;
  const { t } = useLanguageStore.getState();
  const name = `${t(payment === 'deposit' ? 'so_cart_deposit_prefix' : 'so_cart_item_prefix')} ${number}`;
  if (!chargeInCart({ pays: payment, jobId, number, name }, cents)) return;
  visit.show(null);
  toSelling();
}

/** Charges what is left. Where nobody knows how much that is, `askAmount` has it typed. */
export const chargeRest = (
  visit: SpecialOrdersVisit,
  order: SpecialOrder,
  askAmount: () => void,
  toSelling: () => void,
): Promise<void> =>
  visit.occupied(async () => {
    // A deposit that is not paid yet counts for no rest.
    if (isBeingCharged(order.specialNumber)) return toSelling();
    if (restCents(order) <= 0) return askAmount();
    const { t } = useLanguageStore.getState();
    const agreed = await confirmed(t('so_rest_button'), t('so_checkout_hint', { number: order.specialNumber }));
    const newest = agreed && (await visit.toCharge(order));
    if (!newest) return;
    // Another deposit may have come in while the question was open.
    const cents = restCents(newest);
    if (cents > 0) addSpecialToCart(visit, newest, cents, 'rest', toSelling);
    else askAmount();
  });

/** The slip for the customer. */
export const printSpecial = (order: SpecialOrder): Promise<boolean> =>
  printSlip(() =>
    buildSpecialOrderReceipt({ ...order, restaurantName: slipBusinessName(), t: useLanguageStore.getState().t }),
  );
