import type { CartDiscount } from '../../cart/lines/cartLine.ts';
import type { SaleActions } from '../../cart/store/cartActions.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';

/** A voucher that the service has accepted for the sale in the cart. */
export interface ValidatedVoucher {
  code: string;
  type: 'PERCENTAGE' | 'FIXED_AMOUNT' | 'FREE_SHIPPING';
  /** What it takes off the subtotal that was sent. */
  discountCents: number;
  discountPercent?: number;
  kind?: 'giftcard' | 'coupon';
  /** What a gift card is worth before this sale. */
  remainingCents?: number;
  description?: string;
}

const oneOf = <Word extends string>(value: unknown, ...words: Word[]): Word | undefined =>
  words.find((word) => word === value);

/** Null for an answer that is no voucher. */
export function parseValidatedVoucher(answer: unknown): ValidatedVoucher | null {
  const { code, type, discountCents, discountValue, kind, remainingCents, description } = fieldsOf(answer);
  const trimmedCode = typeof code === 'string' ? code.trim() : '';
  if (!trimmedCode || !Number.isSafeInteger(discountCents) || Number(discountCents) < 0) return null;
  const knownType = oneOf(type, 'PERCENTAGE', 'FREE_SHIPPING') ?? 'FIXED_AMOUNT';
  const percent = typeof discountValue === 'number' ? discountValue : 0;
  const knownKind = oneOf(kind, 'giftcard', 'coupon');
  const about = typeof description === 'string' ? textOf(description) : '';
  return {
    code: trimmedCode,
    type: knownType,
    discountCents: Number(discountCents),
    ...(knownType === 'PERCENTAGE' && percent > 0 && percent <= 100 && { discountPercent: percent }),
    ...(knownKind && { kind: knownKind }),
    ...(Number.isFinite(remainingCents) && { remainingCents: Math.max(0, Math.trunc(Number(remainingCents))) }),
    ...(about && { description: about }),
  };
}

/** A percentage follows later changes of the cart; an amount stays. */
export const voucherDiscount = ({ type, discountPercent, discountCents }: ValidatedVoucher): CartDiscount =>
  type === 'PERCENTAGE' && discountPercent
    ? { type: 'PERCENTAGE', value: discountPercent, amountCents: discountCents }
    : { type: 'FIXED', value: discountCents, amountCents: discountCents };

/** A new discount takes the code of the former one off, so the code comes second. */
export function applyVoucherToCart(
  { setDiscount, setVoucherCode }: Pick<SaleActions, 'setDiscount' | 'setVoucherCode'>,
  voucher: ValidatedVoucher,
): CartDiscount {
  const discount = voucherDiscount(voucher);
  setDiscount(discount);
  setVoucherCode(voucher.code || null);
  return discount;
}

/** What the guest still has on a gift card after this sale; null for a coupon. */
export const voucherRemainingAfter = ({ kind, remainingCents, discountCents }: ValidatedVoucher): number | null =>
  kind === 'giftcard' && remainingCents !== undefined ? Math.max(0, remainingCents - discountCents) : null;
