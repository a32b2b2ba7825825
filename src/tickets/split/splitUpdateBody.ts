import type { SplitSelectionEntry } from '../../service/orders/splitSelection.ts';

/** What asks the service to take a part off its ticket. */
interface SplitUpdateBody {
  paidItems: { itemId?: string; index: number; qty: number }[];
  /** The key of the part's booking: the same part is never taken off twice. */
  splitKey?: string;
  /** The sale that paid the part. */
  childOrderId?: string;
  /** Only asks whether it could be done, and at what price. */
  dryRun?: true;
}

export const buildSplitUpdateBody = (
  selection: readonly SplitSelectionEntry[],
  { splitKey, childOrderId, dryRun }: { splitKey?: string; childOrderId?: string; dryRun?: boolean } = {},
): SplitUpdateBody => ({
  paidItems: selection.map(({ itemId, index, qty }) => ({ ...(itemId && { itemId }), index, qty })),
  ...(splitKey && { splitKey }),
  ...(childOrderId && { childOrderId }),
  ...(dryRun && { dryRun }),
});
