import { fieldsOf } from '../../platform/outsideData.ts';
import { statusOf } from '../../service/apiFailure.ts';
import {
  GIFTCARD_REQUIRES_PAID_SALE_CODE,
  isRetryableVoucherError,
  serverErrorCode,
} from '../vouchers/voucherErrors.ts';
import { readVoucher, type VoucherRecord } from '../vouchers/voucherPaper.ts';
import { rollGiftCardCode } from './cardCodes.ts';
import type { CardCode, GiftCardRequest } from './soldCards.ts';

interface Means {
  post: (body: object) => Promise<unknown>;
  sleep: (ms: number) => Promise<unknown>;
  /** How long the guest still waits. */
  leftMs?: () => number;
  roll?: () => string;
  /** Notes a code before it is sent for the first time, and one that takes the place of another. Answers whether it may be sent. */
  keep?: (before: string, code: CardCode) => Promise<boolean>;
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
  { post, sleep, leftMs = () => 1, roll = rollGiftCardCode, keep = async () => true }: Means,
  { value, expiresAt, description, orderId }: GiftCardRequest,
  { code, sent }: CardCode = { code: roll(), sent: false },
): Promise<GiftCardIssueResult> {
  const asked = { type: 'FIXED_AMOUNT', discountValue: value, expiresAt: expiresAt ?? null } as const;
  let card: CardCode = { code, sent };
  let error: unknown = new Error('no_time_left');

  for (let attempt = 1; attempt <= ATTEMPTS && leftMs() > 0; attempt += 1) {
    const wasSent = card.sent;
    try {
      if (!wasSent && !(await keep(card.code, { code: card.code, sent: true }))) throw new Error('code_not_noted');
      card = { code: card.code, sent: true };
      const body = {
        kind: 'coupon',
        type: 'FIXED_AMOUNT',
        value,
        expiresAt,
        code: card.code,
        description,
        ...(orderId && { orderId }),
      };
      const created = readVoucher(fieldsOf(await post(body)).voucher, asked);
      if (created) return { ...card, created };
      error = new Error('voucher_missing_in_response');
    } catch (failure) {
      error = failure;
      if (isTaken(failure)) {
        // Sent before, it was this register's own request that made it.
        if (wasSent) return { ...card, created: { ...asked, code: card.code } };
        const next = { code: roll(), sent: false };
        await keep(card.code, next);
        card = next;
        continue;
      }
      if (!isRetryableVoucherError(failure)) break;
    }
    if (attempt < ATTEMPTS && leftMs() > 0) await sleep(WAIT_MS * attempt);
  }
  return { ...card, error };
}
