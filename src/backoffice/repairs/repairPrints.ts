import { namesNumber } from '../../cart/appointmentLinks.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { linesOf } from '../orderLink/soldLines.ts';
import { printSlip, slipBusinessName } from '../slips/printSlip.ts';
import { buildRepairCompletionReceipt, buildRepairReceipt } from '../slips/repairSlips.ts';
import type { Repair } from './repair.ts';

/** The slips for the customer and for the piece, when it is taken in. */
export const printRepair = (repair: Repair): Promise<boolean> =>
  printSlip(() =>
    buildRepairReceipt({ ...repair, restaurantName: slipBusinessName(), t: useLanguageStore.getState().t }),
  );

/** What the repair has cost, as far as the register knows. The sale that paid it may hold other goods too. */
async function paidCents({ orderId, repairNumber }: Repair): Promise<number | null> {
  const order = useOrdersStore.getState().posOrders.find(({ id }) => id === orderId);
  if (!orderId || !order) return null;
  const lines = await linesOf(order).catch((error): OrderLine[] => {
    console.warn('[Reparatur] Verkauf nicht lesbar:', messageOf(error));
    return [];
  });
  const own = lines.filter(({ productName }) => namesNumber(productName, repairNumber));
  if (!own.length) return order.totalGrossCents ?? order.totalCents ?? null;
  return own.reduce((sum, line) => sum + lineGrossCents(line), 0);
}

/** The slip that the customer signs when the piece goes home. */
export async function printRepairCompletion(repair: Repair): Promise<boolean> {
  const amountCents = await paidCents(repair);
  const { t } = useLanguageStore.getState();
  return printSlip(() =>
    buildRepairCompletionReceipt({ ...repair, amountCents, restaurantName: slipBusinessName(), t }),
  );
}
