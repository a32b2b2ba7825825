import type { CartState } from '../cart/store/cartState.ts';
import type { LocationFeatures } from '../shop/featuresStore.ts';

export interface VoucherCart extends CartState {
  /** Whether a saved ticket may be paid with a voucher. */
  ticketVoucherSupported: boolean;
}

export const withTicketVoucher = (cart: CartState, { ticketVoucher }: LocationFeatures): VoucherCart => ({
  ...cart,
  ticketVoucherSupported: ticketVoucher >= 1,
});

/** Why no voucher can be redeemed on the cart, as the key of a text. Nothing is refused yet, since none can be. */
export const voucherRedeemBlockReason = (_cart: VoucherCart): string | null => null;

const MONEY_RULES: Readonly<Record<string, string>> = {
  online_paid_refund_via_owner_panel: 'err_online_paid_refund_owner_panel',
  coupon_fixed_amount_not_allowed: 'err_coupon_fixed_amount_not_allowed',
};

/** The key of the text for a rule about money that the service has enforced; null for any other code. */
export function vave3ErrorKey(code: unknown): string | null {
  const word = typeof code === 'string' ? code.trim() : '';
  return Object.hasOwn(MONEY_RULES, word) ? (MONEY_RULES[word] ?? null) : null;
}
