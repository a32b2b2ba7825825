import { create } from 'zustand';
import { useOpenDialogsStore } from '../../cart/openDialogsStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { api } from '../../service/api.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { serverErrorCode, voucherErrorKey } from '../vouchers/voucherErrors.ts';
import { printVoucherPaper, type VoucherRecord } from '../vouchers/voucherPaper.ts';
import { isUnsold, type RecoveryResult, retryPendingGiftCards, settleInterruptedSales } from './giftCardRecovery.ts';
import { tellAboutCards } from './handOverCard.ts';
import { type PendingGiftCard, readPendingGiftCards } from './soldCards.ts';

/** "auto" waits for the end of a sale, and tells only what was achieved. */
type Mode = 'auto' | 'manual';

interface PendingGiftCardState {
  /** Gift cards that were paid and have no code yet, as they stand on the device. */
  pending: PendingGiftCard[];
  running: boolean;
  refresh: () => Promise<void>;
  /** Tries to get the codes; resolves with nothing when there was nothing to do. */
  run: (mode: Mode) => Promise<RecoveryResult | undefined>;
}

const isSaleBusy = (): boolean =>
  isCardPaymentActive() || Object.keys(useOpenDialogsStore.getState().openDialogs).length > 0;

async function printVoucher(voucher: VoucherRecord): Promise<boolean> {
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (printer) await printVoucherPaper(printer, voucher);
  return printer !== null;
}

const recover = (): Promise<RecoveryResult | undefined> =>
  retryPendingGiftCards({
    post: async (body) => (await api.post('/pos/vouchers', body)).data,
    sleep,
    isUnsold,
    print: printVoucher,
  }).catch((error) => {
    console.error('[Gutschein] Nachholen abgebrochen:', messageOf(error));
    return undefined;
  });

function tell({ issued, alreadyIssued, ok, failed, lastError, told }: RecoveryResult, mode: Mode): void {
  const { t } = useLanguageStore.getState();
  const messages = issued.map(({ code, value, bonRef, printed }) =>
    t(printed ? 'voucher_recovered_printed' : 'voucher_recovered_code', {
      code,
      amount: formatChf(Math.max(0, wholeCents(value))),
      bon: bonRef || '–',
    }),
  );
  if (alreadyIssued) messages.push(t('err_giftcard_sale_already_issued'));
  if (failed && mode === 'manual') {
    const reason = voucherErrorKey(lastError);
    messages.push(t('voucher_pending_done', { ok, failed }), ...(reason ? [t(reason)] : []));
  }
  if (failed)
    console.warn('[Gutschein] Weiterhin offen:', mode, failed, serverErrorCode(lastError) || messageOf(lastError));
  if (messages.length) tellAboutCards(told, 'voucher_pending_title', messages.join('\n\n'));
}

/** From the first step of a run on, also before it has found anything to do. */
let hasBegun = false;

export const usePendingGiftCardStore = create<PendingGiftCardState>((set, get) => {
  async function work(mode: Mode): Promise<RecoveryResult | undefined> {
    if (mode === 'auto') {
      if (isSaleBusy()) return undefined;
      await settleInterruptedSales(() => !isSaleBusy());
      if (isSaleBusy()) return undefined;
    }
    await get().refresh();
    if (!get().pending.length) return undefined;
    set({ running: true });
    const result = await recover();
    await get().refresh();
    set({ running: false });
    if (result) tell(result, mode);
    return result;
  }

  return {
    pending: [],
    running: false,
    refresh: async () => set({ pending: await readPendingGiftCards() }),
    run: async (mode) => {
      if (hasBegun) return undefined;
      hasBegun = true;
      try {
        return await work(mode);
      } finally {
        hasBegun = false;
      }
    },
  };
});

/** For the buttons: the run itself tells how it came out. */
export const recoverByHand = (): void =>
  void usePendingGiftCardStore
    .getState()
    .run('manual')
    .catch((error) => console.warn('[Gutschein] Nachholen gescheitert:', messageOf(error)));
