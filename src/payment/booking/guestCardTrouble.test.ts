import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { add, cart, product } from '../../../fixtures/cart.ts';
import { alert, choose, openDialog, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test as base } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { drainQueue, setAfterReplay } from '../../service/queue/offlineSync.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { doRefund } from '../../tickets/refunds/refundFlow.ts';
import { openRefund, refundMethodsOf, useRefundStore } from '../../tickets/refunds/refundStore.ts';
import { handlePay } from '../paying/handlePay.ts';
import { typeAmount } from '../paying/paymentEntry.ts';
import { followReplayedBooking } from './replayedBooking.ts';

const test = base.extend<{ shop: Shop }>({
  shop: async ({ service: { shop } }, use) => {
    await signIn(shop);
    await use(shop);
  },
});

beforeEach(() => {
  startPayments();
  useRefundStore.setState(useRefundStore.getInitialState());
  useAuthStore.setState({ user: { id: 'aylin', role: 'RESTAURANT_STAFF', permissions: { 'pos.refund': true } } });
});

/** Pays for twenty francs on a card, and for whatever else is in the cart. */
async function topUp({ id }: { id: string }): Promise<void> {
  add(product(`giftcard-topup-${id}-1`, 2000, { name: 'Kundenkarte aufladen Luca Ferrari' }));
  const close = await openDialog();
  choose('Bargeld');
  typeAmount('100');
  await handlePay();
  close();
}

const lastReceipt = async ({ orders }: Shop) => (await api.get<OrderRecord>(`/pos/orders/${orders.at(-1)?.id}`)).data;
const luca = ({ cardAccounts }: Shop) => {
  const card = cardAccounts.find(({ lastName }) => lastName === 'Ferrari');
  if (!card) throw new Error('Luca has no card.');
  return card;
};

test('a top-up that reached no card can be given back in cash, and no other', async ({ shop }) => {
  const card = luca(shop);
  await topUp(card);
  expect([card.balanceCents, alert()]).toEqual([2000, undefined]);
  openRefund(await lastReceipt(shop));
  expect(alert()?.text).toContain('Aufladungen werden nie retourniert');
  press('OK');

  card.closed = true;
  await topUp(card);
  expect(alert()?.text).toContain('NICHT auf der Karte gutgeschrieben');
  press('OK');
  const receipt = await lastReceipt(shop);
  expect(JSON.parse((await storage.get('topup_not_credited_v1')) ?? '')).toEqual([receipt.id]);
  openRefund(receipt, true);
  expect([alert()?.text, useRefundStore.getState().order]).toEqual([expect.stringContaining('nie retourniert'), null]);
  press('OK');
  openRefund(receipt);
  expect([useRefundStore.getState().method, refundMethodsOf(receipt)]).toEqual(['CASH', ['CASH', 'GIFTCARD']]);
  useRefundStore.setState({ reason: 'Karte geschlossen' });
  await doRefund(() => {});
  expect([shop.orders.at(-1)?.status, shop.cashBook.at(-1)?.amountCents]).toEqual(['REFUNDED', -2000]);
});

test('beside a gift card, which nobody takes back, a top-up is left to the owner', async ({ shop }) => {
  const card = luca(shop);
  card.closed = true;
  add(product('giftcard-1', 5000));
  await topUp(card);
  expect(alert()?.text).toContain('NICHT auf der Karte gutgeschrieben');
  expect(await storage.get('topup_not_credited_v1')).toBe(null);
});

test('a top-up that was paid without network and reached no card is told once it is booked', async ({ shop }) => {
  setAfterReplay((entry, answer) => void followReplayedBooking(entry, answer));
  const card = luca(shop);
  card.closed = true;
  shop.failures = [{ kind: 'unreachable', path: 'POST /pos/orders', times: 1 }];
  await topUp(card);
  expect([cart().items, shop.orders.at(-1)?.totalCents === 2000]).toEqual([[], false]);
  await drainQueue();
  await until(() => expect(alert()?.title).toMatch(/^Kundenkarte aufladen · POS-\d+$/));
  expect(await storage.get('topup_not_credited_v1')).toContain(shop.orders.at(-1)?.id);
});
