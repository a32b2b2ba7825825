import { useLanguageStore } from '../../i18n/languageStore.ts';
import { soldCents } from '../orderLink/soldLines.ts';
import { printSlip, slipBusinessName } from '../slips/printSlip.ts';
import { buildRepairCompletionReceipt, buildRepairReceipt } from '../slips/repairSlips.ts';
import type { Repair } from './repair.ts';

/** The slips for the customer and for the piece, when it is taken in. */
export const printRepair = (repair: Repair): Promise<boolean> =>
  printSlip(() =>
    buildRepairReceipt({ ...repair, restaurantName: slipBusinessName(), t: useLanguageStore.getState().t }),
  );

/** The slip that the customer signs when the piece goes home. */
export async function printRepairCompletion(repair: Repair): Promise<boolean> {
  const amountCents = await soldCents(repair.orderId, repair.repairNumber);
  const { t } = useLanguageStore.getState();
  return printSlip(() =>
    buildRepairCompletionReceipt({ ...repair, amountCents, restaurantName: slipBusinessName(), t }),
  );
}
