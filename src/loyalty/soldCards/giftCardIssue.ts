import type { CartLine } from '../../cart/lines/cartLine.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { now, sleep } from '../../platform/clock.ts';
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

async function issue(card: PendingGiftCard, printer: PrinterConfig | null, until: number): Promise<void> {
  const leftMs = () => until - now();
  const means = {
    post: async (body: object) => (await api.post('/pos/vouchers', body, { timeout: leftMs(), onlyChecks: true })).data,
    sleep,
    leftMs,
    keep: keepCardCode,
  };
  // Out of reach, the service would only keep the guest waiting.
  const result = useOfflineQueueStore.getState().isOnline
    ? await issueSoldGiftCardCode(means, card, card)
    : { ...card, error: noAnswer() };
  const { created, code } = result;
  if (created)
    await handOverCard({
      noted: code,
      codeText: `${useLanguageStore.getState().t('voucher_code')}: ${created.code}`,
      createdKey: 'voucher_created',
      print: printer && (() => printVoucherPaper(printer, created)),
    });
  else await postpone(card, result);
}

/** Makes and prints a code for each gift card of a sale that was booked. None that fails stops the others. */
export async function issueSoldGiftCards(
  booked: OrderRecord,
  sold: CartLine[],
  bookingKey: string = booked.id,
): Promise<void> {
  const printer = usePrinterStore.getState().getReceiptPrinter();
  const until = now() + LONGEST_MS;
  for (const card of paidCardsOf(booked, sold, bookingKey))
    await issue(card, printer, until).catch((error) => console.error('[Gutschein] Ausgabe:', messageOf(error)));
}
