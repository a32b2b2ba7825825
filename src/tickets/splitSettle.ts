import type { Translate } from '../i18n/languageStore.ts';
import type { api } from '../session/api.ts';
import type { SplitSelectionEntry } from './splitSelection.ts';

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
