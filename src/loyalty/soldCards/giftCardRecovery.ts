import { messageOf } from '../../platform/errorMessage.ts';
import { api } from '../../service/api.ts';
import { isNetworkFailure } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { isWaiting, useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { orderPath, readIfThere } from '../../service/queue/readIfThere.ts';
import {
  GIFTCARD_REQUIRES_PAID_SALE_CODE,
  isGiftCardAlreadyIssued,
  serverErrorCode,
} from '../vouchers/voucherErrors.ts';
import type { VoucherRecord } from '../vouchers/voucherPaper.ts';
import { codeForLog } from './cardCodes.ts';
import { issueSoldGiftCardCode } from './giftCardCode.ts';
import { issuePunchCard } from './punchCardIssue.ts';
import {
  forgetPendingGiftCard,
  keepCardCode,
  leftCards,
  notePaid,
  type PendingGiftCard,
  readPendingGiftCards,
  rememberPendingGiftCard,
  takeInHand,
} from './soldCards.ts';

interface Means {
  post: (body: object) => Promise<unknown>;
  sleep: (ms: number) => Promise<unknown>;
  /** Whether nobody has paid for it after all. */
  isUnsold: (orderId: string) => Promise<boolean>;
  /** Answers whether a paper came out. */
  print: (voucher: VoucherRecord, entry: PendingGiftCard) => Promise<boolean>;
}

interface IssuedLate {
  code: string;
  value: number;
  bonRef: string;
  printed: boolean;
}

export interface RecoveryResult {
  ok: number;
  /** Still open. */
  failed: number;
  /** The service says that their sale has its codes. */
  alreadyIssued: number;
  issued: IssuedLate[];
  lastError: unknown;
  remaining: PendingGiftCard[];
  /** Codes of cards that are settled once staff have read the message about them. */
  told: string[];
}

async function isPrinted({ print }: Means, voucher: VoucherRecord, entry: PendingGiftCard): Promise<boolean> {
  try {
    return (await print(voucher, entry)) === true;
  } catch (error) {
    console.error('[Gutschein] Bon des nachgeholten Codes nicht gedruckt:', messageOf(error));
    return false;
  }
}

/** Tries each gift card without code once more, oldest first. */
export async function retryPendingGiftCards(means: Means): Promise<RecoveryResult> {
  const result: RecoveryResult = {
    ok: 0,
    failed: 0,
    alreadyIssued: 0,
    issued: [],
    lastError: undefined,
    remaining: [],
    told: [],
  };
  for (const entry of await readPendingGiftCards()) {
    const { value, bonRef, orderId } = entry;
    const { created, code, sent, error } = await issueSoldGiftCardCode({ ...means, keep: keepCardCode }, entry, entry);
    if (created) {
      result.ok += 1;
      takeInHand(code);
      const printed = await isPrinted(means, created, entry);
      if (printed) await forgetPendingGiftCard(code);
      else result.told.push(code);
      result.issued.push({ code: created.code, value, bonRef, printed });
    } else if (isGiftCardAlreadyIssued(error)) {
      result.alreadyIssued += 1;
      takeInHand(code);
      result.told.push(code);
      console.error('[Gutschein] Nachholen: Code zu diesem Verkauf schon ausgestellt:', {
        code: codeForLog(code),
        bonRef,
        orderId,
      });
    } else if (
      serverErrorCode(error) === GIFTCARD_REQUIRES_PAID_SALE_CODE &&
      orderId &&
      (await means.isUnsold(orderId))
    ) {
      await forgetPendingGiftCard(code);
    } else {
      result.failed += 1;
      result.lastError = error;
      if (code !== entry.code || sent !== entry.sent)
        await rememberPendingGiftCard({ ...entry, code, sent }, entry.code);
    }
  }
  result.remaining = await readPendingGiftCards();
  return result;
}

const findBooking = async (key: string): Promise<OrderRecord | undefined> =>
  (await readIfThere(api.get, orderPath(key)))?.data;

/** Whether a sale is booked nowhere, nor will be: staff have taken it off the list of those that were refused. */
export async function isUnsold(bookingKey: string): Promise<boolean> {
  await useOfflineQueueStore.getState().load();
  return !isWaiting(bookingKey) && !(await findBooking(bookingKey).catch(() => true));
}

/**
 * Sees to sales that an earlier run has left between payment and paper, as long as the register may print. Only the service
 * knows whether the guest has paid; then gift cards wait for their codes, and punch cards are made.
 */
export async function settleInterruptedSales(mayGoOn: () => boolean): Promise<void> {
  await useOfflineQueueStore.getState().load();
  const left = leftCards().filter(({ isUnpaid, punchCard }) => isUnpaid || punchCard);
  for (const key of new Set(left.flatMap(({ bookingKey }) => bookingKey ?? []))) {
    if (!mayGoOn()) return;
    if (isWaiting(key)) continue;
    const codes = left.flatMap(({ bookingKey, code }) => (bookingKey === key ? code : []));
    try {
      const order = await findBooking(key);
      if (!order) await forgetPendingGiftCard(...codes);
      else for (const card of notePaid(order, codes)) if (card.punchCard) await issuePunchCard(card);
    } catch (error) {
      console.warn('[Gutschein] Verkauf der Karte nicht geklärt:', messageOf(error));
      if (isNetworkFailure(error)) return;
    }
  }
}
