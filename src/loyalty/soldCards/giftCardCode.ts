import { fieldsOf } from '../../platform/outsideData.ts';
import { statusOf } from '../../service/apiFailure.ts';
import {
  GIFTCARD_REQUIRES_PAID_SALE_CODE,
  isRetryableVoucherError,
  serverErrorCode,
} from '../vouchers/voucherErrors.ts';
import type { VoucherRecord } from '../vouchers/voucherPaper.ts';
import { rollGiftCardCode } from './cardCodes.ts';
import type { CardCode, GiftCardRequest } from './pendingGiftCardList.ts';

interface Means {
  post: (body: object) => Promise<unknown>;
  sleep: (ms: number) => Promise<unknown>;
  roll?: () => string;
  /** Notes a code on disk before it is sent for the first time, and one that takes the place of another. */
  keep?: (before: string, code: CardCode) => Promise<unknown>;
}

export interface GiftCardIssueResult extends CardCode {
  created?: VoucherRecord;
  error?: unknown;
}

const ATTEMPTS = 3;
const WAIT_MS = 700;

/** The code belongs to a voucher; a refused sale has the same status. */
const isTaken = (error: unknown): boolean =>
  statusOf(error) === 409 && serverErrorCode(error) !== GIFTCARD_REQUIRES_PAID_SALE_CODE;

/** Has the service make the code of one gift card that was paid. Never fails: the result says how it stands. */
export async function issueSoldGiftCardCode(
  { post, sleep, roll = rollGiftCardCode, keep = async () => {} }: Means,
  { value, expiresAt, description, orderId }: GiftCardRequest,
  { code, sent }: CardCode = { code: roll(), sent: false },
): Promise<GiftCardIssueResult> {
  let card: CardCode = { code, sent };
  let error: unknown;
  const change = async (next: CardCode) => {
    const before = card.code;
    card = next;
    await keep(before, next);
  };

  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    const wasSent = card.sent;
    if (!wasSent) await change({ code: card.code, sent: true });
    try {
      const body = {
        kind: 'coupon',
        type: 'FIXED_AMOUNT',
        value,
        expiresAt,
        code: card.code,
        description,
        ...(orderId && { orderId }),
      };
      const { voucher } = fieldsOf(await post(body));
      if (fieldsOf(voucher).code) return { ...card, created: voucher as VoucherRecord };
      error = new Error('voucher_missing_in_response');
    } catch (failure) {
      error = failure;
      if (isTaken(failure)) {
        // Sent before, it was this register's own request that made it.
        if (wasSent)
          return {
            ...card,
            created: { code: card.code, type: 'FIXED_AMOUNT', discountValue: value, expiresAt: expiresAt ?? null },
          };
        await change({ code: roll(), sent: false });
        continue;
      }
      if (!isRetryableVoucherError(failure)) break;
    }
    if (attempt < ATTEMPTS) await sleep(WAIT_MS * attempt);
  }
  return { ...card, error };
}
