import type { CartLine } from '../../cart/lines/cartLine.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { after, now, sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { api } from '../../service/api.ts';
import { noAnswer } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { serverErrorCode, voucherErrorKey } from '../vouchers/voucherErrors.ts';
import { printVoucherPaper } from '../vouchers/voucherPaper.ts';
import { type GiftCardIssueResult, issueSoldGiftCardCode } from './giftCardCode.ts';
import { handOverCard } from './handOverCard.ts';
import { usePendingGiftCardStore } from './pendingGiftCardStore.ts';
import { keepCardCode, type PendingGiftCard, paidCardsOf, rememberPendingGiftCard } from './soldCards.ts';

/** The guest has paid: the code follows as soon as the service makes it. */
async function postpone(card: PendingGiftCard, { code, sent, error }: GiftCardIssueResult): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { bonRef, orderId } = card;
  const isRecorded = await rememberPendingGiftCard({ ...card, code, sent });
  void usePendingGiftCardStore.getState().refresh();
  const amount = formatChf(card.value);
  console.error('[Gutschein] Code nach der Zahlung nicht erstellt:', {
    orderId,
    bonRef,
    amount,
    isRecorded,
    error: serverErrorCode(error) || messageOf(error),
  });
  const text = t(isRecorded ? 'giftcard_issue_failed' : 'giftcard_issue_failed_unsaved', {
    amount,
    bon: bonRef || '–',
  });
  const reason = voucherErrorKey(error);
  showAlert(t('error'), reason ? `${text}\n\n${t(reason)}` : text);
}

/** The cards are on the device: while the service hangs, the next guest can be served. */
const LONGEST_MS = 3000;

/** Has the service make the code of a card, until the guest has waited long enough: that says nothing of the line. */
async function make(card: PendingGiftCard, leftMs: () => number): Promise<GiftCardIssueResult> {
  // Out of reach, the service would only keep the guest waiting.
  if (!useOfflineQueueStore.getState().isOnline) return { ...card, error: noAnswer() };
  const post = async (body: object) => {
    const tooLate = new AbortController();
    const stopTimer = after(leftMs(), () => tooLate.abort());
    const options = { signal: tooLate.signal, onlyChecks: true };
    return (await api.post('/pos/vouchers', body, options).finally(stopTimer)).data;
  };
  return issueSoldGiftCardCode({ post, sleep, leftMs, keep: keepCardCode }, card, card);
}

async function hand(card: PendingGiftCard, result: GiftCardIssueResult, printer: PrinterConfig | null): Promise<void> {
  const { created, code } = result;
  if (!created) return postpone(card, result);
  await handOverCard({
    noted: code,
    codeText: `${useLanguageStore.getState().t('voucher_code')}: ${created.code}`,
    createdKey: 'voucher_created',
    print: printer && (() => printVoucherPaper(printer, created)),
  });
}

/**
 * Makes a code for each gift card of a sale that was booked, and then prints them: a slow printer takes nothing from the time that
 * the service has. None that fails stops the others.
 */
export async function issueSoldGiftCards(
  booked: OrderRecord,
  sold: CartLine[],
  bookingKey: string = booked.id,
): Promise<void> {
  const printer = usePrinterStore.getState().getReceiptPrinter();
  const until = now() + LONGEST_MS;
  const made: [PendingGiftCard, GiftCardIssueResult][] = [];
  for (const card of paidCardsOf(booked, sold, bookingKey)) made.push([card, await make(card, () => until - now())]);
  for (const [card, result] of made)
    await hand(card, result, printer).catch((error) => console.error('[Gutschein] Ausgabe:', messageOf(error)));
}
