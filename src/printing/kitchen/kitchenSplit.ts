import { fieldsOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** One bon an order, one a line, or one a piece. */
export type KitchenSplitMode = 'none' | 'position' | 'piece';

/** In the order in which they are offered; their labels are the texts "kitchen_split_" and the mode. */
export const KITCHEN_SPLIT_MODES: KitchenSplitMode[] = ['none', 'position', 'piece'];

const KEY = 'printer_kitchen_split_v1';

/** By printer id. */
let modes: Record<string, KitchenSplitMode> = {};
let loading: Promise<void> | undefined;

export const normalizeKitchenSplitMode = (value: unknown): KitchenSplitMode =>
  value === 'position' || value === 'piece' ? value : 'none';

export const getKitchenSplitMode = (printerId: string | null | undefined): KitchenSplitMode =>
  modes[printerId ?? ''] ?? 'none';

/** Reads the stored modes, once; what was set meanwhile stays. */
export function loadKitchenSplitModes(): Promise<void> {
  loading ??= (async () => {
    const stored = Object.entries(fieldsOf(await storage.getJson(KEY)));
    modes = { ...Object.fromEntries(stored.map(([id, mode]) => [id, normalizeKitchenSplitMode(mode)])), ...modes };
  })();
  return loading;
}

export async function setKitchenSplitMode(printerId: string, mode: unknown): Promise<void> {
  modes = { ...modes, [printerId]: normalizeKitchenSplitMode(mode) };
  // Else the modes of the other printers would be overwritten.
  await loadKitchenSplitModes();
  await storage.set(KEY, JSON.stringify(modes)).catch(() => {});
}

const courseOf = ({ course }: OrderLine): number => (course && course >= 1 ? Math.floor(course) : Infinity);

/** Cuts a printer's lines into its bons. */
export function splitKitchenItems(lines: OrderLine[] | null | undefined, mode: unknown): OrderLine[][] {
  if (!Array.isArray(lines) || lines.length === 0) return [];
  const splitMode = normalizeKitchenSplitMode(mode);
  if (splitMode === 'none') return [lines];
  const byCourse = [...lines].sort((a, b) => (courseOf(a) === courseOf(b) ? 0 : courseOf(a) - courseOf(b)));
  return byCourse.flatMap((line) => {
    const { quantity = 1, measuredQty } = line;
    const pieces = splitMode === 'piece' && Number.isInteger(quantity) && quantity >= 2 && !(Number(measuredQty) > 0);
    return pieces ? Array.from({ length: quantity }, () => [{ ...line, quantity: 1 }]) : [[line]];
  });
}
