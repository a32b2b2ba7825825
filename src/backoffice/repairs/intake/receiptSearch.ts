/*
 * Looks up a past sale by its receipt number and keeps number, progress, result and error in one
 * store for the dialog. Typing clears the last result; searching cleans the number, asks the
 * service and turns success and failure alike into the same pair of found and error. Because
 * typing goes on during a request, the answer is taken only if the number is still the one that
 * was sent.
 */
import { createStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { fieldsOf, recordsOf, textOf } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import { errorCodeOf, statusOf } from '../../../service/apiFailure.ts';
import { sanitizeScanInput } from '../../../shop/products/scannedCodes.ts';
import { mapRepairError } from '../../jobs/jobErrors.ts';

/** Something on a receipt. */
export interface BoughtItem {
  productName: string;
  quantity: string;
  serialNumber: string;
  ean: string;
}

interface FoundReceipt {
  createdAt: string;
  warrantyActive: boolean;
  items: BoughtItem[];
}

interface SearchState {
  number: string;
  searching: boolean;
  found: FoundReceipt | null;
  error: string;
}

/** The number to search for: without the letter that a scanner puts before it, and with hyphens. */
export function cleanReceiptNo(text: string): string {
  const number = text.trim();
  // The letter goes only before four digits or more: T1042 becomes 1042, but T104 stays. Other
  // numbers get hyphens for slashes, so 2026/1042 becomes 2026-1042.
  return /^[A-Z]\d{4,}$/i.test(number) ? number.slice(1) : number.replaceAll('/', '-');
}

function readReceipt(answer: unknown): FoundReceipt | null {
  const { id, createdAt, warrantyActive, items } = fieldsOf(answer);
  // An answer without an id counts as no receipt, and the search then reports it as not found.
  if (!id) return null;
  return {
    createdAt: textOf(createdAt),
    warrantyActive: warrantyActive === true,
    items: recordsOf(items).map(({ productName, quantity, serialNumber, ean }) => ({
      productName: textOf(productName),
      quantity: textOf(quantity),
      serialNumber: textOf(serialNumber),
      ean: textOf(ean),
    })),
  };
}

export type ReceiptSearch = ReturnType<typeof createReceiptSearch>;

/** Finds what somebody has bought here by the number of the receipt. */
export function createReceiptSearch() {
  const store = createStore<SearchState>(() => ({ number: '', searching: false, found: null, error: '' }));
  const { getState, setState } = store;

  return {
    store,
    type: (text: string) => setState({ number: sanitizeScanInput(text), found: null, error: '' }),
    searchReceipt: async (): Promise<void> => {
      // The raw text is kept beside the cleaned number, since the check at the end compares it
      // with what stands in the field.
      const { number: typed, searching } = getState();
      const number = cleanReceiptNo(typed);
      // Holds back an empty number and a second search while one is running.
      if (!number || searching) return;
      const { t } = useLanguageStore.getState();
      setState({ searching: true, error: '', found: null });
      // Both branches give the same shape, so one setState below ends the search after a failure
      // too. If the number has changed, only searching is reset.
      const result = await api
        .get(`/pos/orders/by-number/${encodeURIComponent(number)}`)
        .then((answer) => {
          const found = readReceipt(answer.data);
          return { found, error: found ? '' : t('repair_receipt_not_found') };
        })
        .catch((error: unknown) => ({
          found: null,
          error: statusOf(error) === 404 ? t('repair_receipt_not_found') : mapRepairError(errorCodeOf(error)),
        }));
      // Another number stands there meanwhile: this receipt is not the one that is meant.
      setState({ searching: false, ...(getState().number === typed && result) });
    },
  };
}
