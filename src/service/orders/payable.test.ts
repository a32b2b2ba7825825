import { expect, test } from 'vitest';
import type { OrderLine, OrderRecord } from './orderRecord.ts';
import { buildLoadedSettle, canSplitByItems, orderSettleBlockReason, settleTotalCents } from './payable.ts';

const order = (fields: Partial<OrderRecord>): OrderRecord => ({ id: 'o', totalCents: 1000, ...fields });
const payable = (fields: object = {}) => ({ pricingVersion: 1, totalCents: 1000, payableCents: 1000, ...fields });

test.each<[string, object, number | null]>([
  ['numbers as text', payable({ totalCents: '1000' }), 1000],
  ['another version', payable({ pricingVersion: '1' }), null],
  ['more payable than the total', payable({ payableCents: 1001 }), null],
  ['a total that is not the order’s', payable({ totalCents: 1005 }), null],
  ['half a Rappen', payable({ payableCents: 0.5 }), null],
])('a payable block with %s', (_, block, cents) => {
  expect(buildLoadedSettle(order({ payable: block })).payable?.payableCents ?? null).toBe(cents);
});

const paid = (amountCents: number, fields: object = {}) => ({ payments: [{ id: 'p', amountCents, ...fields }] });
test.each<[string, Partial<OrderRecord>, string | null]>([
  ['open', {}, null],
  ['cancelled and paid', { status: 'CANCELLED', paymentStatus: 'BEZAHLT' }, 'order_closed'],
  ['refunded', { paymentState: 'partially_refunded' }, 'order_closed'],
  ['being paid online', { status: 'DRAFT', paymentMethod: 'CARD' }, 'online_payment_open'],
  ['authorised', { paymentState: 'AUTHORIZED' }, 'already_paid'],
  ['a paid ticket', { ticketStatus: 'PAID' }, 'already_paid'],
  ['paid but for 5 Rappen', paid(995), 'already_paid'],
  ['paid but for 6 Rappen', paid(994), null],
  ['covered by what is no real payment', paid(1000, { _virtual: true }), 'already_paid'],
  ['not quite covered by it', paid(995, { id: 'virtual-1' }), null],
  ['covered by it, but still payable', { ...paid(1000, { _virtual: true }), payable: payable() }, null],
  ['with nothing left to pay', { payable: payable({ payableCents: 0 }) }, 'already_paid'],
  ['with a part left to pay', { payable: payable({ payableCents: 400 }) }, 'partially_paid'],
])('an order that is %s', (_, fields, reason) => {
  expect(orderSettleBlockReason(order(fields))).toBe(reason);
});

const line = (lineGrossCents: number | null, unitBasePriceCents = 500, quantity = 1): OrderLine => ({
  lineGrossCents,
  unitBasePriceCents,
  quantity,
});

test('the rows explain how the amount to pay comes about', () => {
  const loaded = order({
    totalCents: 1002,
    couponCode: 'ABCD1234',
    deliveryFeeCents: 300,
    items: [line(900), line(null, 250, 2)],
    payable: payable({ totalCents: 1002, payableCents: 902, discountCents: 500, vPointsRedeemedCents: 200 }),
  });
  const rows = (record: OrderRecord) =>
    buildLoadedSettle(record).summary?.rows.map(({ key, cents, hint = '' }) => `${key} ${cents} ${hint}`.trim());
  expect(rows(loaded)).toEqual([
    'goods 1400',
    'voucher -500 1234',
    'vpoints -200',
    'delivery 300',
    'other 2',
    'total 1002',
    'paid -100',
    'cash_rounding -2',
    'payable 900',
  ]);
  expect(rows({ ...loaded, couponCode: '' })).toContain('discount -500');
});

test.each<[OrderLine[], object | null, boolean]>([
  [[line(500), line(500)], payable(), true],
  [[line(500)], payable(), false],
  [[line(999, 333, 3)], payable({ totalCents: 999, payableCents: 999 }), false],
  [[line(1002, 1002)], payable({ totalCents: 1002, payableCents: 1002 }), false],
  [[line(500), line(null)], payable(), false],
  [[line(999, 333, 3)], null, true],
])('%j with %j can be split by lines: %s', (items, block, expected) => {
  const { totalCents } = (block ?? payable()) as { totalCents: number };
  expect(canSplitByItems(order({ items, totalCents, payable: block }))).toBe(expected);
});

test('a loaded order costs what the service says, else the larger of what is known', () => {
  const settle = (payableCents: number) =>
    buildLoadedSettle(order({ totalCents: 2000, payable: payable({ totalCents: 2000, payableCents }) }));
  expect([settleTotalCents(settle(1002), 2000, 1800), settleTotalCents(settle(1003), 2000, 1800)]).toEqual([
    1000, 1005,
  ]);
  expect([1800, 2100].map((cart) => settleTotalCents(null, 2000, cart))).toEqual([2000, 2100]);
  expect(settleTotalCents(null, null, 1800)).toBe(1800);
});
