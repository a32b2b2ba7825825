// What guests redeem: coupons, which the owner gives away, and gift cards, which somebody has paid for.
import { Refusal } from '../requests/refusal.ts';
import type { Order } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';

export interface Voucher {
  code: string;
  type: 'PERCENTAGE' | 'FIXED_AMOUNT';
  /** Percent, or Rappen. */
  discountValue: number;
  expiresAt: string | null;
  description?: string | undefined;
  /** Of a gift card. */
  remainingCents?: number;
  /** Where it was paid for, or what it gives money back for. */
  orderId?: string;
}

export const vouchers: Voucher[] = [
  { code: 'SOMMER10', type: 'PERCENTAGE', discountValue: 10, expiresAt: null, description: 'Sommeraktion' },
  { code: 'GS-K7M2XQ94', type: 'FIXED_AMOUNT', discountValue: 5000, remainingCents: 5000, expiresAt: null },
  { code: 'OSTERN20', type: 'PERCENTAGE', discountValue: 20, expiresAt: '2024-04-01T20:00:00.000Z' },
  { code: 'GS-LEER2345', type: 'FIXED_AMOUNT', discountValue: 2000, remainingCents: 0, expiresAt: null },
];

export const giftCard = (code: string, cents: number, orderId: string): Voucher => ({
  code,
  type: 'FIXED_AMOUNT',
  discountValue: cents,
  remainingCents: cents,
  expiresAt: null,
  orderId,
});

export const findVoucher = (shop: Shop, code = ''): Voucher | undefined =>
  shop.vouchers.find((voucher) => voucher.code === code.trim().toUpperCase());

export const isExpired = (shop: Shop, { expiresAt }: Voucher) => !!expiresAt && Date.parse(expiresAt) < shop.now();

export const worthCents = ({ type, discountValue, remainingCents = 0 }: Voucher, subtotalCents: number): number =>
  type === 'PERCENTAGE' ? Math.round((subtotalCents * discountValue) / 100) : Math.min(remainingCents, subtotalCents);

/** The voucher with which a sale is paid, and what its answer says once it is redeemed. */
export function readVoucher(
  shop: Shop,
  code: string | undefined,
  order: Pick<Order, 'totalGrossCents' | 'discountCents'>,
) {
  if (!code) return { redeemVoucher: () => ({}) };
  const voucher = findVoucher(shop, code);
  if (!voucher || isExpired(shop, voucher)) throw new Refusal(400, 'voucher_invalid');
  const { discountCents } = order;
  if (discountCents > worthCents(voucher, order.totalGrossCents)) throw new Refusal(400, 'voucher_insufficient');
  return {
    redeemVoucher: () => {
      if (voucher.remainingCents === undefined) return {};
      voucher.remainingCents -= discountCents;
      return { voucherRedemption: { remainingCents: voucher.remainingCents } };
    },
  };
}
