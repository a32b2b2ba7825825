import { expect, test } from 'vitest';
import { onOrder, onPart, onTicket } from '../../../fixtures/cart.ts';
import type { CartLine } from '../../cart/lines/cartLine.ts';
import { type CartState, type ChangeOf, freshCart } from '../../cart/store/cartState.ts';
import { ApiFailure } from '../../service/apiFailure.ts';
import { loadedTicketVoucherBlockReason } from './ticketVoucher.ts';
import { parseValidatedVoucher, voucherDiscount, voucherRemainingAfter } from './validatedVoucher.ts';
import { isRetryableVoucherError, voucherErrorKey } from './voucherErrors.ts';
import { paymentVoucherLockReason, voucherRedeemBlockReason, withTicketVoucher } from './voucherRules.ts';

const line = (id: string, fields: Partial<CartLine> = {}): CartLine => ({
  product: { id, name: id, basePriceCents: 500 },
  addons: [],
  selectedOptions: [],
  quantity: 1,
  ...fields,
});
const card = { chargedAmountCents: 500, chargedPaymentTypeId: 'card' } as CartState['chargedCard'];
const points = { userNumber: '1', amountCents: 100 };

test.each<[what: string, cart: ChangeOf<CartState>, supported: string | null, unsupported?: string | null]>([
  ['a new sale', { items: [line('brot')] }, null],
  ['a ticket', onTicket, null, 'voucher_not_on_loaded_ticket'],
  ['an online order', onOrder, 'voucher_not_on_split_or_online', 'voucher_not_on_loaded_ticket'],
  ['a part', onPart, 'voucher_not_on_split_or_online', 'voucher_not_on_loaded_ticket'],
  ['a charged card first', { chargedCard: card, vPointsRedeem: points }, 'pay_voucher_locked_charged'],
  ['points first', { vPointsRedeem: points, items: [line('giftcard-1')] }, 'vpoints_no_combo'],
  ['a top-up', { items: [line('a', { promotionId: 'p' }), line('giftcard-topup-1')] }, 'giftcard_no_discount_combo'],
  ['a punch card', { items: [line('punchcard-1')] }, 'giftcard_no_discount_combo'],
  ['a promotion', { items: [line('brot', { promotionId: 'p' })] }, 'promotion_no_voucher'],
])('a voucher on %s', (_, cart, supported, unsupported = supported) => {
  const reasons = [1, 0].map((ticketVoucher) =>
    voucherRedeemBlockReason(withTicketVoucher({ ...freshCart, ...cart }, { ticketVoucher })),
  );
  expect(reasons).toEqual([supported, unsupported]);
});

test('of several reasons the payment dialog tells the first', () => {
  const payment = {
    terminalBusy: true,
    booking: true,
    cardCharged: true,
    bookingAttempted: true,
    splitLegs: 1,
    online: false,
  };
  const reasons = [
    { terminalBusy: false },
    { booking: false },
    { cardCharged: false },
    { bookingAttempted: false },
    { splitLegs: 0 },
    { online: true },
  ].map((end) => paymentVoucherLockReason(Object.assign(payment, end)));
  expect(reasons).toEqual([
    'pay_voucher_locked_busy',
    'pay_voucher_locked_charged',
    'pay_voucher_locked_attempted',
    'pay_voucher_locked_split',
    'pay_voucher_offline',
    null,
  ]);
});

test.each<[answer: object, voucher: object | null, off?: object, restCents?: number | null]>([
  [
    { code: ' A ', discountCents: 0, type: 'PERCENTAGE', discountValue: 10 },
    { code: 'A', discountPercent: 10 },
    { type: 'PERCENTAGE', value: 10 },
  ],
  [
    { code: 'A', discountCents: 50, type: 'PERCENTAGE', discountValue: 101 },
    { type: 'PERCENTAGE' },
    { type: 'FIXED', value: 50 },
  ],
  [
    { code: 'A', discountCents: 70, kind: 'giftcard', remainingCents: 100.9 },
    { type: 'FIXED_AMOUNT' },
    { type: 'FIXED' },
    30,
  ],
  [{ code: 'A', discountCents: 70, kind: 'giftcard', remainingCents: -300 }, { remainingCents: 0 }, {}, 0],
  [{ code: 'A', discountCents: 70, kind: 'coupon', remainingCents: 100 }, { kind: 'coupon' }, {}],
  [{ code: ' ', discountCents: 1 }, null],
  [{ code: 'A', discountCents: 12.5 }, null],
  [{ code: 'A', discountCents: -1 }, null],
  [{ code: 'A', discountCents: '100' }, null],
])('the answer %j', (answer, voucher, off = {}, restCents = null) => {
  const read = parseValidatedVoucher(answer);
  if (!voucher || !read) return expect(read).toBe(voucher);
  expect(read).toMatchObject(voucher);
  expect(voucherDiscount(read)).toMatchObject(off);
  expect(voucherRemainingAfter(read)).toBe(restCents);
});

test('a loaded ticket takes a voucher as long as nothing is paid on it', () => {
  const reasons = [null, { id: 2 }, { id: 1, amountPaidCents: '5' }, { id: '1', payments: [{}] }, { id: 1 }].map(
    (order) => loadedTicketVoucherBlockReason(order, '1'),
  );
  const [unknown, paid] = ['voucher_ticket_check_failed', 'voucher_ticket_partly_paid'];
  expect(reasons).toEqual([unknown, unknown, paid, paid, null]);
});

const refused = (status: number, data: object) =>
  new ApiFailure('', { response: { status, statusText: '', headers: {}, data } });

test.each<[failure: unknown, key: string | null, isRetried: boolean]>([
  [refused(403, { error: 'forbidden' }), 'voucher_no_permission', false],
  [refused(400, { error: 'forbidden' }), null, false],
  [
    refused(409, { error: 'giftcard_requires_paid_sale', reason: 'sale_already_issued' }),
    'err_giftcard_sale_already_issued',
    false,
  ],
  [refused(400, { error: 'giftcard_requires_paid_sale' }), 'err_giftcard_requires_paid_sale', false],
  [refused(400, { error: ' coupon_fixed_amount_not_allowed ' }), 'err_coupon_fixed_amount_not_allowed', false],
  [refused(429, {}), null, true],
  [refused(502, {}), null, true],
  [new ApiFailure('', { code: 'ERR_NETWORK' }), null, true],
])('a refused voucher: %o', (failure, key, isRetried) => {
  expect([voucherErrorKey(failure), isRetryableVoucherError(failure)]).toEqual([key, isRetried]);
});
