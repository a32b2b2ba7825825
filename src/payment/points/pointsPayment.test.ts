import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { add, cart } from '../../../fixtures/cart.ts';
import { checkout, lastPayments, onSuccess, payment, startPayments, until } from '../../../fixtures/checkout.ts';
import { test as base } from '../../../fixtures/shop.ts';
import { handlePay } from '../paying/handlePay.ts';
import { typeAmount } from '../paying/paymentEntry.ts';
import { closePointsPayment, lookUpPoints, openPointsPayment, redeemPoints, usePointsStore } from './pointsPayment.ts';

/** A loaf of bread for CHF 4.20 is at the checkout, and somebody asks for points. */
const test = base.extend<{ shop: Shop; leave: () => void }>({
  leave: async ({ service: { shop } }, use) => {
    const leave = await checkout(shop);
    openPointsPayment();
    await use(leave);
    leave();
  },
  shop: async ({ service, leave: _ }, use) => use(service.shop),
});

beforeEach(startPayments);

const dialog = usePointsStore.getState;
const nina = ({ loyalCustomers }: Shop) => loyalCustomers.find(({ number }) => number === '100234');

test('points pay for the whole sale, and no more than it costs', async ({ shop }) => {
  await lookUpPoints('https://velnora.example/friend/100234?from=app2');
  expect(dialog().account).toMatchObject({ name: 'Nina Baumann', userNumber: '100234', maxRedeemCents: 1250 });
  redeemPoints();
  expect([dialog().visit, cart().vPointsRedeem?.amountCents]).toEqual([null, 420]);
  await handlePay();
  expect(onSuccess.mock.calls[0]?.[1]).toMatchObject({
    vPointsRedeemed: { points: 420, amountCents: 420, newBalance: 830 },
  });
  expect([lastPayments(shop), nina(shop)?.points]).toEqual([[], 830]);
});

test('of a sale that has become smaller, the points pay no more than is left', async ({ shop }) => {
  const bun = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'weggli');
  if (bun) add(bun);
  await lookUpPoints('100234');
  redeemPoints();
  cart().removeItem(0);
  await handlePay();
  expect([lastPayments(shop), nina(shop)?.points]).toEqual([[], 1250 - 120]);
});

test('cash pays what the points leave', async ({ shop }) => {
  await lookUpPoints('100 517');
  redeemPoints();
  typeAmount('1');
  await handlePay();
  expect([lastPayments(shop), onSuccess.mock.calls[0]?.[1].changeCents]).toEqual([['CASH 80+0'], 20]);
});

test.for([
  ['', 200, '', 'Velnora-ID eingeben'],
  ['4711', 404, 'user_not_found', 'Kunde mit dieser Velnora-ID nicht gefunden.'],
  ['4711', 404, '', 'V-Points sind auf diesem Server noch nicht verfügbar (Update nötig).'],
  ['4711', 500, 'internal_error', 'V-Points-Konto konnte nicht geladen werden.'],
] as const)('number "%s" answered with %s %s finds no account', async ([typed, status, error, message], { shop }) => {
  shop.failures = [{ kind: 'refuse', status, error, path: '/vpoints/' }];
  await lookUpPoints(typed);
  expect(dialog()).toMatchObject({ account: null, busy: false, message });
});

test('an answer for a guest who has left is dropped', async ({ shop, leave }) => {
  shop.failures = [{ kind: 'slow', path: '/vpoints/', ms: 100, times: 1 }];
  const lookup = lookUpPoints('100234');
  await until(() => expect(dialog().busy).toBe(true));
  closePointsPayment();
  expect(dialog().visit).not.toBe(null);
  leave();
  await lookup;
  expect([dialog().account, payment().visible]).toEqual([null, false]);
});
