import { expect, test } from 'vitest';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { kitchenPaidStatus } from './kitchen/kitchenPaidStatus.ts';
import { isReceiptPaid, onlineOrderReadyAt, receiptVPointsCents } from './receiptRules.ts';

const order = (fields: Partial<OrderRecord>): OrderRecord => ({ id: 'o1', totalCents: 1000, ...fields });
const paying = (...cents: number[]) => cents.map((amountCents, at) => ({ id: `p${at}`, amountCents }));

const virtual = [{ id: 'virtual-1', amountCents: 1000 }];
const payable = (payableCents: number) => ({ pricingVersion: 1, totalCents: 1000, payableCents });

test.each<[string, Partial<OrderRecord>, boolean, boolean, number | null]>([
  ['nothing paid', {}, false, false, null],
  ['nothing to pay', { totalCents: 0 }, true, true, null],
  ['paid', { payments: paying(600, 400) }, true, true, null],
  ['paid up to the rounding', { totalCents: 1107, payments: paying(1105) }, true, true, null],
  ['5 Rappen missing', { payments: paying(995) }, false, true, null],
  ['10 Rappen missing', { payments: paying(990) }, false, false, 10],
  ['paid by a virtual payment', { payments: virtual }, true, false, null],
  ['captured', { paymentState: 'CAPTURED', amountPaidCents: 1000 }, true, true, null],
  ['captured in part', { paymentState: 'CAPTURED', amountPaidCents: 900 }, false, true, null],
  ['an authorised card', { paymentState: 'AUTHORIZED' }, false, true, null],
  ['an authorised invoice', { paymentState: 'AUTHORIZED', paymentMethod: 'invoice' }, false, false, null],
  ['an online payment', { paymentIntentId: 'pi_1' }, false, true, null],
  ['refunded', { paymentState: 'REFUNDED', payments: paying(1000) }, true, false, null],
  ['partly payable', { payable: payable(402) }, false, false, 400],
  ['nothing left to pay', { payable: payable(0) }, true, true, null],
])('%s: what receipt and kitchen say', (_name, fields, onReceipt, inKitchen, openCents) => {
  expect(isReceiptPaid(order(fields))).toBe(onReceipt);
  expect(kitchenPaidStatus(order(fields))).toEqual({ paid: inKitchen, openCents });
});

const updatedAt = '2026-03-05T12:00:00.000Z';
test.each<[Partial<OrderRecord>, string | null]>([
  [{ status: ' accepted', estimatedMinutes: 20, updatedAt }, '2026-03-05T12:20:00.000Z'],
  [{ status: 'PREPARING', estimatedMinutes: 20, updatedAt }, null],
  [{ status: 'ACCEPTED', estimatedMinutes: 0, updatedAt }, null],
  [{ status: 'READY', estimatedReadyAt: updatedAt }, updatedAt],
  [{ status: 'ACCEPTED', estimatedReadyAt: 'bald', estimatedMinutes: 20, updatedAt: '' }, null],
  [{ estimatedReadyAt: updatedAt, scheduledFor: '2026-03-05T18:00:00.000Z' }, null],
])('%j is ready at %s', (fields, time) => {
  expect(onlineOrderReadyAt(order(fields))?.toISOString() ?? null).toBe(time);
});

test('of redeemed points the booking knows first', () => {
  expect(receiptVPointsCents(order({ vPointsRedeemedCents: 200 }))).toBe(200);
  expect(receiptVPointsCents(order({}), 300)).toBe(300);
});
