import type { Translate } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { isRealPayment, type OrderPayment, type OrderRecord } from '../../service/orders/orderRecord.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import type { PaymentLeg } from './paymentLegs.ts';

type Paid = Pick<PaymentLeg, 'paymentTypeId' | 'amountCents' | 'terminalTipCents'> & { terminalRef?: string | null };

/** A leg is booked with its share of the tip beside the amount. */
const isPaymentOf = (leg: Paid, payment: OrderPayment): boolean =>
  (payment.paymentTypeId ?? payment.paymentType?.id) === leg.paymentTypeId &&
  wholeCents(payment.amountCents) + wholeCents(payment.tipCents) ===
    wholeCents(leg.amountCents) + wholeCents(leg.terminalTipCents) &&
  (!leg.terminalRef || payment.terminalRef === leg.terminalRef);

/** Whether an order holds a payment of its own for each of these legs: then they are booked. */
export function holdsLegs(order: OrderRecord | null | undefined, legs: readonly Paid[]): boolean {
  const payments = (order?.payments ?? []).filter(isRealPayment);
  return legs.every((leg) => {
    const found = payments.findIndex((payment) => isPaymentOf(leg, payment));
    if (found >= 0) payments.splice(found, 1);
    return found >= 0;
  });
}

const centsOf = ({ amountCents, tipCents }: OrderPayment) => wholeCents(amountCents) + wholeCents(tipCents);

/** "Bargeld: CHF 12.50", a line for each payment of an order. */
export const bookedPaymentsText = ({ payments }: Pick<OrderRecord, 'payments'>, t: Translate): string =>
  (payments ?? [])
    .map((payment) => `${paidWithName(payment.paymentType?.name ?? '', t)}: ${formatChf(centsOf(payment))}`)
    .join('\n');
