import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import {
  cancelCardScan,
  isNoCard,
  isUsable,
  nfcAvailable,
  type ReaderState,
  readCardUid,
} from '../cardReader/cardReader.ts';
import { normalizeCardUid, SHORTEST_UID } from '../cardReader/cardUid.ts';

/** What a card is asked for. */
export type ScanMode = 'issue' | 'bill' | 'lookup';

export interface ScanState {
  /** Null until it has answered. */
  reader: ReaderState | null;
  /** Null: no card is asked for. */
  mode: ScanMode | null;
  /** The reader waits for the card. */
  reads: boolean;
}

interface Scan {
  mode: ScanMode;
  /** The number can still be typed when nobody has held a card to the reader. */
  staysOpen: boolean;
  onUid: (uid: string, mode: ScanMode) => void;
  failureText: (error: unknown) => string;
}

const CARD_TIMEOUT_MS = 45_000;

export type CardScan = ReturnType<typeof createCardScan>;

/** Asks for a card, which is read or typed. The first number counts; what comes after it, or after a cancel, is dropped. */
export function createCardScan() {
  const store = createStore<ScanState>(() => ({ reader: null, mode: null, reads: false }));
  let current: Scan | null = null;

  async function probe(): Promise<ReaderState> {
    const reader = await nfcAvailable();
    store.setState({ reader });
    return reader;
  }

  /** Answers whether that scan was still awaited. */
  function end(scan: Scan): boolean {
    if (current !== scan) return false;
    current = null;
    store.setState({ mode: null, reads: false });
    return true;
  }

  async function read(scan: Scan): Promise<void> {
    // It may have been plugged in since the screen was opened.
    const state = await probe();
    // Nobody waits any more: the reader stays free for the guest who pays with a card.
    if (current !== scan) return;
    store.setState({ reads: isUsable(state) });
    if (!isUsable(state)) return;
    try {
      const uid = await readCardUid({ timeoutMs: CARD_TIMEOUT_MS });
      if (end(scan)) scan.onUid(uid, scan.mode);
    } catch (error) {
      if (isNoCard(error) && scan.staysOpen) {
        if (current === scan) store.setState({ reads: false });
      } else if (end(scan) && !isNoCard(error))
        showAlert(useLanguageStore.getState().t('error'), scan.failureText(error));
    }
  }

  function cancel(): void {
    if (current) end(current);
    void cancelCardScan();
  }

  return {
    store,
    probe,
    cancel,
    start: (scan: Scan): void => {
      if (current) return;
      current = scan;
      store.setState(({ reader }) => ({ mode: scan.mode, reads: isUsable(reader) }));
      void read(scan);
    },
    /** Takes the number that was typed in place of reading the card. */
    type: (typed: string): void => {
      const { t } = useLanguageStore.getState();
      const scan = current;
      const uid = normalizeCardUid(typed);
      if (uid.length < SHORTEST_UID) showAlert(t('error'), t('cc_err_uid_invalid'));
      else if (scan && end(scan)) {
        void cancelCardScan();
        scan.onUid(uid, scan.mode);
      }
    },
  };
}
