import { breakdownsOf, isCard, isCash, salesOf, totalOf } from '../day/dayFigures.ts';
import type { Order, Payment } from '../sales/orderRecord.ts';
import type { Storno } from '../sales/stornos.ts';
import type { Shop } from '../shop.ts';
import type { Shift } from './shifts.ts';

const minutes = (from: string, to: string): number => Math.round((Date.parse(to) - Date.parse(from)) / 60_000);

/** What one person did from the beginning of the shift to its end, or up to now. */
export function shiftReport(shop: Shop, shift: Shift) {
  const { breaks, closingCashCents = null, expectedCashCents = 0, ...record } = shift;
  const generatedAt = new Date(shop.now()).toISOString();
  const until = shift.endedAt ?? generatedAt;
  const sales = salesOf(shop, (entry: Order | Payment | Storno) => {
    const isOwn =
      'cashierUserId' in entry ? entry.cashierUserId === shift.staffId : entry.staffName === shift.staffName;
    return isOwn && entry.createdAt >= shift.startedAt && entry.createdAt <= until;
  });
  const { count, totalCents, tipCents } = totalOf(sales);
  const { payments, cardBrands, fulfillment, invoicePendingCents } = breakdownsOf(sales);
  const totalBreakMin = breaks.reduce((sum, { startedAt, endedAt }) => sum + minutes(startedAt, endedAt ?? until), 0);
  const grossDurationMin = minutes(shift.startedAt, until);
  return {
    shift: record,
    generatedAt,
    timing: { grossDurationMin, totalBreakMin, netDurationMin: grossDurationMin - totalBreakMin },
    breaks,
    orders: { count, totalRevenueCents: totalCents, totalTipCents: tipCents },
    invoicePendingCents,
    paymentMix: payments.map(({ paymentTypeName, totalCents: amountCents, ...payment }) => ({
      name: paymentTypeName,
      amountCents,
      ...payment,
    })),
    cardBrands,
    fulfillment,
    cash: {
      openingCashCents: shift.openingCashCents,
      cashRevenueCents: totalOf(sales.filter(isCash)).totalCents,
      cardRevenueCents: totalOf(sales.filter(isCard)).totalCents,
      closingCashCents,
      // The drawer is everybody's: what is missing is missing from all that was to lie there.
      differenceCents: closingCashCents === null ? null : closingCashCents - expectedCashCents,
    },
  };
}
