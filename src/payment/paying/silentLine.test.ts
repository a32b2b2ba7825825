import { beforeEach, expect } from 'vitest';
import { cart } from '../../../fixtures/cart.ts';
import { checkout, payment, signIn, startPayments } from '../../../fixtures/checkout.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import { now, setClock } from '../../platform/clock.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../../service/queue/offlineSync.ts';
import { handlePay } from './handlePay.ts';
import { typeAmount } from './paymentEntry.ts';

beforeEach(startPayments);

const QUICK = 10;
/** What the machine itself may take, at the quick clock's pace. */
const WORK_MS = 300 * QUICK;

async function paySlowly(): Promise<number> {
  const start = now();
  typeAmount('200');
  await handlePay();
  expect(cart().items).toEqual([]);
  return now() - start;
}

test('on a line that says nothing only the first guest waits, and the books agree', async ({ service: { shop } }) => {
  await signIn(shop);
  const open = shop.orders.filter(({ ticketStatus }) => ticketStatus === 'SAVED').slice(0, 2);
  const tickets = await Promise.all(open.map(({ id }) => api.get<OrderRecord>(`/pos/orders/${id}`)));
  const { length } = shop.orders;
  await checkout(shop);
  shop.failures = [{ kind: 'silent' }];
  setClock(quickClock(QUICK));
  try {
    cart().clearCart();
    for (const [at, { data }] of tickets.entries()) {
      cart().loadFromTicket(data);
      expect(await paySlowly()).toBeLessThan((at === 0 ? 5000 : 0) + WORK_MS);
    }
    for (let sale = 0; sale < 3; sale += 1) {
      await checkout(shop);
      expect(await paySlowly()).toBeLessThan(WORK_MS);
    }
    expect(useOfflineQueueStore.getState()).toMatchObject({ isOnline: false, queue: { length: 7 } });
  } finally {
    setClock();
  }
  shop.failures = [];
  await drainQueue();
  expect(useOfflineQueueStore.getState()).toMatchObject({ isOnline: true, queue: [], failed: [] });
  expect([shop.orders.length, open.map(({ ticketStatus }) => ticketStatus)]).toEqual([length + 3, ['PAID', 'PAID']]);
  expect(payment().errorText).toBe('');
});
