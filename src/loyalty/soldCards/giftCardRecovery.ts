import { messageOf } from '../../platform/errorMessage.ts';
import {
  GIFTCARD_REQUIRES_PAID_SALE_CODE,
  isGiftCardAlreadyIssued,
  serverErrorCode,
} from '../vouchers/voucherErrors.ts';
import type { VoucherRecord } from '../vouchers/voucherPaper.ts';
import { codeForLog } from './cardCodes.ts';
import { issueSoldGiftCardCode } from './giftCardCode.ts';
import {
  forgetPendingGiftCard,
  type PendingGiftCard,
  readPendingGiftCards,
  rememberPendingGiftCard,
} from './pendingGiftCardList.ts';
import { forgetSoldCards, keepCardCode, takeInHand } from './soldCards.ts';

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
  const settle = async (code: string) => {
    takeInHand([code]);
    await forgetPendingGiftCard(code);
  };

  for (const entry of await readPendingGiftCards()) {
    const { value, bonRef, orderId } = entry;
    const { created, code, sent, error } = await issueSoldGiftCardCode({ ...means, keep: keepCardCode }, entry, entry);
    if (created) {
      result.ok += 1;
      await settle(code);
      const printed = await isPrinted(means, created, entry);
      if (printed) forgetSoldCards([code]);
      else result.told.push(code);
      result.issued.push({ code: created.code, value, bonRef, printed });
    } else if (isGiftCardAlreadyIssued(error)) {
      result.alreadyIssued += 1;
      await settle(code);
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
      forgetSoldCards([code]);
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
