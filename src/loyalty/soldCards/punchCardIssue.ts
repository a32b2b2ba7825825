import type { CartLine } from '../../cart/lines/cartLine.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf, isRecord, textOf } from '../../platform/outsideData.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { api, PATIENCE_MS } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { issuerOnPaper } from '../vouchers/voucherPaper.ts';
import { rollPunchCardCode } from './cardCodes.ts';
import { handOverCard, tellAboutCards } from './handOverCard.ts';
import { keepCardCode, type PendingGiftCard, paidCardsOf, takeInHand } from './soldCards.ts';

const ATTEMPTS = 3;
const WAIT_MS = 700;
/** So long a service has that seemed out of reach a moment ago: it may be back, and nobody makes the card later. */
const LAST_TRY_MS = 1000;
const MOST_USES = 100;

function requestOf({ value, punchCard, orderId }: PendingGiftCard) {
  const { label = '', totalUses, phone, customerName } = punchCard ?? {};
  return {
    label,
    totalUses: Math.min(MOST_USES, Math.max(1, totalUses || 1)),
    priceCents: value,
    ...(phone && { phone }),
    ...(customerName && { customerName }),
    ...(orderId && { saleOrderId: orderId }),
  };
}

/** The code of the card in an answer; none in an empty one. */
function codeIn(answer: unknown, sentCode: string): string | undefined {
  const { punchCard, card } = fieldsOf(answer);
  const created = punchCard ?? card ?? answer;
  return isRecord(created) ? textOf(created.code) || sentCode : undefined;
}

/** Has the service make the card. Answers the code under which it is noted here, and the one it got, if it got one. */
async function create(card: PendingGiftCard, request: object): Promise<{ noted: string; code?: string | undefined }> {
  let { code, sent } = card;
  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    const isAway = !useOfflineQueueStore.getState().isOnline;
    const wasSent = sent;
    try {
      if (!wasSent && !(await keepCardCode(code, { code, sent: true }))) throw new Error('code_not_noted');
      sent = true;
      const { data } = await api.post(
        '/pos/punch-cards',
        { ...request, code },
        isAway ? { timeout: LAST_TRY_MS } : { timeout: PATIENCE_MS, onlyChecks: true },
      );
      const created = codeIn(data, code);
      if (created) return { noted: code, code: created };
    } catch (error) {
      if (statusOf(error) !== 409) {
        if (isAway) break;
        await sleep(WAIT_MS * attempt);
      }
      // Sent before, it was this register's own request that made it.
      else if (wasSent) return { noted: code, code };
      else {
        const next = rollPunchCardCode();
        await keepCardCode(code, { code: next, sent: false });
        [code, sent] = [next, false];
      }
    }
  }
  return { noted: code };
}

/** Makes one punch card that was paid, and gives it to the guest on paper. */
export async function issuePunchCard(
  card: PendingGiftCard,
  printer: PrinterConfig | null = usePrinterStore.getState().getReceiptPrinter(),
): Promise<void> {
  const { t } = useLanguageStore.getState();
  takeInHand(card.code);
  const request = requestOf(card);
  const { noted, code } = await create(card, request);
  if (!code)
    return tellAboutCards([noted], 'error', t('punch_card_issue_failed', { amount: formatChf(request.priceCents) }));
  const { label, totalUses } = request;
  const customerName = card.punchCard?.customerName || null;
  const texts = {
    ...issuerOnPaper(),
    title: t('punch_card_receipt_title'),
    unitsLabel: t('punch_card_units', { n: totalUses }),
    redeemHint: t('punch_card_redeem_hint'),
  };
  await handOverCard({
    noted,
    codeText: `${t('punch_card_code')}: ${code}`,
    createdKey: 'punch_card_created',
    print:
      printer && (() => PrinterManager.printPunchCardReceipt(printer, { code, label, totalUses, customerName }, texts)),
  });
}

/** Makes and prints each punch card of a sale that was booked. None that fails stops the others. */
export async function issueSoldPunchCards(
  booked: OrderRecord,
  sold: CartLine[],
  bookingKey: string = booked.id,
): Promise<void> {
  const printer = usePrinterStore.getState().getReceiptPrinter();
  for (const card of paidCardsOf(booked, sold, bookingKey))
    await issuePunchCard(card, printer).catch((error) => console.error('[Mehrfachkarte] Ausgabe:', messageOf(error)));
}
