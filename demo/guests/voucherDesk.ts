// Where vouchers are made and looked up.
import type { FastifyInstance } from 'fastify';
import { sum, wholeNumber } from '../goods/prices.ts';
import { francs, html } from '../html.ts';
import { callerOf } from '../requests/caller.ts';
import { Refusal } from '../requests/refusal.ts';
import { lockNotice } from '../sales/sales.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import { findVoucher, giftCard, isExpired, type Voucher, worthCents } from './vouchers.ts';

interface VoucherBody {
  type?: string;
  value?: number;
  expiresAt?: string;
  code?: string;
  description?: string;
  orderId?: string;
}

function newCoupon(
  shop: Shop,
  staff: StaffMember,
  { value = 0 }: VoucherBody,
): Pick<Voucher, 'code' | 'type' | 'discountValue'> {
  if (staff.role !== 'RESTAURANT_OWNER') throw new Refusal(403, 'no_permission');
  if (!Number.isInteger(value) || value < 1 || value > 100) throw new Refusal(400, 'invalid_request');
  const code = shop.id().toUpperCase();
  return { code: `${code.slice(0, 4)}-${code.slice(4, 8)}`, type: 'PERCENTAGE', discountValue: value };
}

/** A gift card needs somebody who has paid for it: one code for each that was sold. */
function soldGiftCard(shop: Shop, { code = '', value, orderId }: VoucherBody): Voucher {
  if (!code || !orderId) throw new Refusal(400, 'coupon_fixed_amount_not_allowed');
  const cents = wholeNumber(value, 'value');
  const order = shop.orders.find(({ id, clientId }) => id === orderId || clientId === orderId);
  const isPaid = order?.paymentStatus === 'BEZAHLT' && !['CANCELLED', 'REFUNDED'].includes(order.status);
  const lines = order?.items.filter(
    ({ productId, unitBasePriceCents }) => /^giftcard-(?!topup-)/.test(productId ?? '') && unitBasePriceCents === cents,
  );
  if (!order || !isPaid || !lines?.length) throw new Refusal(400, 'giftcard_requires_paid_sale');
  const issued = shop.vouchers.filter((each) => each.orderId === order.id && each.discountValue === cents);
  if (issued.length >= sum(lines.map(({ quantity }) => quantity)))
    throw new Refusal(400, 'giftcard_requires_paid_sale', { reason: 'sale_already_issued' });
  return giftCard(code, cents, order.id);
}

export function serveVouchers(app: FastifyInstance, shop: Shop): void {
  app.post<{ Body: { code?: string; subtotalCents?: number } }>('/pos/vouchers/validate', ({ body }) => {
    const voucher = findVoucher(shop, body?.code);
    if (!voucher) throw new Refusal(404, 'not_found');
    if (isExpired(shop, voucher)) throw new Refusal(400, 'expired');
    if (voucher.remainingCents === 0) throw new Refusal(400, 'voucher_used_up');
    const { expiresAt: _, orderId: __, ...about } = voucher;
    const discountCents = worthCents(voucher, wholeNumber(body.subtotalCents, 'subtotalCents'));
    return { ...about, kind: voucher.remainingCents === undefined ? 'coupon' : 'giftcard', discountCents };
  });

  app.post<{ Body: VoucherBody }>('/pos/vouchers', (request) => {
    const { staff, body = {} } = request;
    if (body.code && findVoucher(shop, body.code)) throw new Refusal(409, 'code_exists');
    const isCoupon = body.type === 'PERCENTAGE';
    if (isCoupon) lockNotice(shop, callerOf(request));
    const { description, expiresAt = null } = body;
    const voucher = {
      ...(isCoupon ? newCoupon(shop, staff, body) : soldGiftCard(shop, body)),
      description,
      expiresAt,
    };
    shop.vouchers.push(voucher);
    return { voucher };
  });

  shop.panels.push({
    title: 'Gutscheine',
    content: () =>
      html`<table>${shop.vouchers.map(
        (voucher) => html`<tr><td><b>${voucher.code}</b>${voucher.description && html`<br>${voucher.description}`}</td>
<td>${isExpired(shop, voucher) && 'Abgelaufen'}${voucher.remainingCents === 0 && 'Aufgebraucht'}</td>
<td class="cents">${voucher.remainingCents === undefined ? `${voucher.discountValue} %` : francs(voucher.remainingCents)}</td></tr>`,
      )}</table>`,
  });
}
