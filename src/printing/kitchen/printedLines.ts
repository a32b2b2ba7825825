import { aggregate, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** What this register has printed of an order, by line key. It keeps no record of that yet. */
export const getPrintedSnapshot = async (_orderId: string): Promise<Record<string, number> | null> => null;

/** Notes these lines as all that the kitchen has of the order. */
export const markItemsPrinted = async (_orderId: string, _lines: OrderLine[]): Promise<void> => {};

/** Takes the units of a part that was paid apart off what counts as printed of its ticket. It keeps no record of that yet. */
export const markSplitPaidOff = async (
  _orderId: string,
  _paid: { key: string; qty: number }[],
  _split: { key: string | null; since: number; childOrderId: string | null },
): Promise<'nothing' | 'no_snapshot' | 'already' | 'rebased' | 'reduced'> => 'no_snapshot';

/** The lines that the kitchen does not have yet. Without a record, those count as printed that the caller names. */
export const computeUnprintedItems = async (
  orderId: string,
  lines: OrderLine[],
  printedOtherwise?: OrderLine[],
): Promise<OrderLine[]> => linesBeyond((await getPrintedSnapshot(orderId)) ?? aggregate(printedOtherwise), lines);
