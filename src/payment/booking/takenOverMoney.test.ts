import { beforeEach, expect } from 'vitest';
import { sampleSale } from '../../../demo/sampleSale.ts';
import type { Shop } from '../../../demo/shop.ts';
import { cart } from '../../../fixtures/cart.ts';
import { alert, checkout, payment, press, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { offerInterruptedLegs } from '../../cart/collected/interruptedLegs.ts';
import { EARLIER_MONEY_KEY, OPEN_SPLIT_LEGS_KEY } from '../../cart/collected/openSplitLegs.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import { handlePay } from '../paying/handlePay.ts';
import { watchPayment } from '../paying/openPayment.ts';

beforeEach(startPayments);

const leg = { paymentTypeId: 'pay-cash', paymentTypeName: 'Bargeld', isCash: true, amountCents: 420 };

/** A loaf of bread was paid and booked, and the register ended before it heard of that. */
const bookUnheard = (shop: Shop) =>
  api.post('/pos/orders', { ...sampleSale(shop, { ruchbrot: 1 }), clientId: 'tried' }, { offlineReplay: true });

test('a quick cashier takes no money twice, and what was booked unheard is booked once', async ({
  service: { shop },
}) => {
  const close = await checkout(shop);
  const stop = watchPayment();
  const { name } = cart().items[0]?.product ?? {};
  await storage.set(
    OPEN_SPLIT_LEGS_KEY,
    JSON.stringify({ legs: [leg], bookingKey: 'tried', items: [`1× ${name}`], totalCents: 420, savedAt: '' }),
  );
  await bookUnheard(shop);
  const { length } = shop.orders;
  shop.failures = [{ kind: 'refuse', status: 503, path: 'GET /pos/orders/' }];
  void offerInterruptedLegs();
  await handlePay();
  expect(alert()?.text).toContain('Ob sie gebucht sind, ist noch nicht klar');
  expect(await storage.get(EARLIER_MONEY_KEY)).toContain('"tried"');
  press('In den Verkauf übernehmen');
  expect(payment()).toMatchObject({ isSplitMode: true, paidSplitLegs: [{ amountCents: 420 }] });
  await handlePay();
  expect([shop.orders.length, cart().items]).toEqual([length, []]);
  stop();
  close();
});

test.for([
  ['is in no other sale', true],
  ['pays another sale where the first came to nothing', false],
] as const)('money that was taken over %s', async ([, wasBooked], { service: { shop } }) => {
  cart().setPaidSplitLegs([{ ...leg, tried: { key: 'tried', sale: 'something else' } }]);
  const close = await checkout(shop);
  if (wasBooked) await bookUnheard(shop);
  const { length } = shop.orders;
  shop.failures = [{ kind: 'unreachable', path: 'GET /pos/orders/tried', times: 1 }];
  await handlePay();
  expect([shop.orders.length, payment().errorText]).toEqual([length, expect.stringMatching(/Verbindung/)]);
  await handlePay();
  await until(() => expect(payment().paying).toBe(false));
  expect([shop.orders.length - length, /schon gebucht/.test(payment().errorText)]).toEqual([
    wasBooked ? 0 : 1,
    wasBooked,
  ]);
  close();
});
