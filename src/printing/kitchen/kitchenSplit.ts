import { storedTable } from '../../platform/storedValues.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { byCourse } from '../layouts/courses.ts';

/** One bon an order, one a line, or one a piece. */
export type KitchenSplitMode = 'none' | 'position' | 'piece';

/** In the order in which they are offered; their labels are the texts "kitchen_split_" and the mode. */
export const KITCHEN_SPLIT_MODES: KitchenSplitMode[] = ['none', 'position', 'piece'];

export const normalizeKitchenSplitMode = (value: unknown): KitchenSplitMode =>
  value === 'position' || value === 'piece' ? value : 'none';

/** By printer id. */
const modes = storedTable('printer_kitchen_split_v1', normalizeKitchenSplitMode);

export const getKitchenSplitMode = (printerId: string | null | undefined): KitchenSplitMode =>
  modes.current()[printerId ?? ''] ?? 'none';

/** Reads the stored modes; what was set meanwhile stays. Without the storage, what this run knows goes on. */
export async function loadKitchenSplitModes(): Promise<void> {
  await modes.read().catch(() => {});
}

export async function setKitchenSplitMode(printerId: string, mode: unknown): Promise<void> {
  await modes.change((others) => ({ ...others, [printerId]: normalizeKitchenSplitMode(mode) }));
}

/** Cuts a printer's lines into its bons. */
export function splitKitchenItems(lines: OrderLine[] | null | undefined, mode: unknown): OrderLine[][] {
  if (!Array.isArray(lines) || lines.length === 0) return [];
  const splitMode = normalizeKitchenSplitMode(mode);
  if (splitMode === 'none') return [lines];
  const inOrder = byCourse(lines).flatMap(([, served]) => served);
  return inOrder.flatMap((line) => {
    const { quantity = 1, measuredQty } = line;
    const pieces = splitMode === 'piece' && Number.isInteger(quantity) && quantity >= 2 && !(Number(measuredQty) > 0);
    return pieces ? Array.from({ length: quantity }, () => [{ ...line, quantity: 1 }]) : [[line]];
  });
}
