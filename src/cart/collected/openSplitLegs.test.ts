import { expect, vi } from 'vitest';
import { add, cart, onTicket, product, startCart } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { storage } from '../../platform/storage.ts';
import { useCartStore } from '../cartStore.ts';
import {
  buildOpenSplitLegsRecord,
  interruptedLegsMessage,
  OPEN_SPLIT_LEGS_KEY,
  readOpenSplitLegs,
  watchOpenSplitLegs,
} from './openSplitLegs.ts';
import type { ChargedCard, PaymentLeg } from './paymentLegs.ts';

const cash: PaymentLeg = { paymentTypeId: 'cash', paymentTypeName: 'Bargeld', isCash: true, amountCents: 2000 };
const charged: ChargedCard = {
  terminalRef: 'T1',
  approvalCode: null,
  cardBrand: 'visa',
  cardLast4: '4242',
  capturedAt: '2026-03-17T08:00:00Z',
  terminalProvider: 'nexi',
  chargedAmountCents: 1000,
  chargedPaymentTypeId: 'card',
  terminalTipSurplusCents: 50,
};

test('what was taken in is told with the sale that it was for', () => {
  startCart();
  for (const name of ['a', 'b', 'c', 'd', 'e', 'f']) add(product(name, 500), { quantity: 2 });
  cart().setTipCents(200);
  cart().setTableNumber('7');
  cart().setPaidSplitLegs([cash, { ...cash, amountCents: 0 }]);
  cart().setChargedCard(charged);
  const record = buildOpenSplitLegsRecord({ ...cart(), ...onTicket }, new Date(2026, 2, 17, 9, 5));
  expect(record?.legs).toMatchObject([cash, { amountCents: 1000, terminalRef: 'T1', terminalTipCents: 50 }]);
  expect(record && interruptedLegsMessage(record, useLanguageStore.getState().t).split('\n').slice(2)).toEqual([
    'Bargeld: CHF 20.00',
    'Karte ···4242: CHF 10.00',
    'Summe erfasst: CHF 30.00',
    'Betrag des Verkaufs: CHF 62.00',
    'Bon T-1 · Tisch 7',
    '2× a, 2× b, 2× c, 2× d, 2× e',
    'Erfasst: 17.3. 09:05',
  ]);
  startCart();
});

test('the record follows the cart, the last change last', async ({ service: _ }) => {
  startCart();
  const stopWatching = watchOpenSplitLegs(useCartStore.subscribe);
  cart().setPaidSplitLegs([cash]);
  cart().setPaidSplitLegs([cash, cash]);
  cart().setPaidSplitLegs(null);
  cart().setChargedCard(charged);
  await vi.waitFor(async () => expect(await readOpenSplitLegs()).toMatchObject({ legs: [{ cardLast4: '4242' }] }));
  cart().clearCart();
  await vi.waitFor(async () => expect(await storage.get(OPEN_SPLIT_LEGS_KEY)).toBeNull());
  stopWatching();
});

test.for(['', 'x', '7', '{}', '{"legs":[{"amountCents":0},{"amountCents":5,"isDeposit":true}]}'])(
  'no money stands in %j',
  async (stored, { service: _ }) => {
    await storage.set(OPEN_SPLIT_LEGS_KEY, stored);
    expect(await readOpenSplitLegs()).toBeNull();
  },
);
