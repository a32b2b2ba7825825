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
