import type { Translate } from '../../i18n/languageStore.ts';
import type { api } from '../../service/api.ts';
import type { SplitSelectionEntry } from '../../service/orders/splitSelection.ts';

interface PaidPart {
  put: typeof api.put;
  /** The ticket that the part was taken from. */
  originalId: string;
  selection: SplitSelectionEntry[];
  /** The key of the part's booking. */
  splitKey: string | null;
  childOrderId: string | null;
  /** The version of splitting bills that the service understands. */
  contract: number;
  t: Translate;
  alert: (title: string, text: string) => void;
}

/** Takes a part that was paid off its ticket. Bills cannot be split yet. */
export async function settleSplitAfterPayment(_part: PaidPart): Promise<void> {}

/** Takes parts that were paid before a restart off their tickets, and counts what became of them. None wait yet. */
export const flushPendingSplitSettlesAtStart = async (_tell: Pick<PaidPart, 'put' | 't' | 'alert'>) => ({
  done: 0,
  left: 0,
  refused: 0,
  overpaid: 0,
});
