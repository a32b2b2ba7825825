import { afterEach, beforeEach, expect, vi } from 'vitest';
import { alerts, cart, offer, product, promotion, startCart, toasts } from '../../fixtures/cart.ts';
import { test } from '../../fixtures/shop.ts';
import { sellGiftCard } from '../loyalty/soldCards/sellCard.ts';
import { useAfterSaleStore } from '../payment/afterSale/afterSaleStore.ts';
import { usePaymentStore } from '../payment/paying/paymentStore.ts';
import { loadedTicketChangedBlocked } from '../payment/paying/ticketGuard.ts';
import { setClock } from '../platform/clock.ts';
import { useNoticeStore } from '../platform/notices.ts';
import { storage } from '../platform/storage.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { endCheckout, handleCheckout } from './checkoutGate.ts';
import { openSelling, useSellingStore } from './sellingStore.ts';

let close = () => {};
beforeEach(() => {
  startCart();
  close = openSelling();
  cart().addItem(product('brot', 1000), { fromCatalogue: true });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  setClock();
  endCheckout();
  useRegisterStatusStore.setState(useRegisterStatusStore.getInitialState());
});

const state = () => [useSellingStore.getState().checkout, cart().promotionsFrozen];

test('two taps lead to one payment, at the prices of now', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await storage.set('pos_pager_enabled', 'true');
  offer(promotion({ id: 'ended' }));
  shop.promotions = [];
  await Promise.all([handleCheckout(), handleCheckout()]);
  expect(state()).toEqual(['paying', true]);
  expect([cart().getSettleTotalCents(), alerts()]).toEqual([1000, ['Aktionen']]);
  expect(shop.requests.filter(({ url }) => url === '/pos/promotions/active')).toHaveLength(1);
  await vi.waitFor(() =>
    expect(useAfterSaleStore.getState()).toMatchObject({ pagerApplies: true, pagerEnabled: true }),
  );
  await handleCheckout();
  endCheckout();
  expect(state()).toEqual(['idle', false]);
});

test('an amount below 0 is refused each time', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  cart().addItem(product('gutschrift', -1500));
  await handleCheckout();
  await handleCheckout();
  expect([alerts(), state()]).toEqual([
    ['Fehler', 'Fehler'],
    ['idle', false],
  ]);
});

test('a loaded ticket that nobody could compare is paid, and said so', async () => {
  cart().setFulfillmentType('DINE_IN');
  cart().loadFromTicket({ id: 't1', ticketNumber: 'T-1', items: [{ productId: 'brot', quantity: 1 }] } as never);
  toasts();
  await handleCheckout();
  expect(state()).toEqual(['paying', true]);
  expect(toasts()).toEqual([expect.stringContaining('konnte nicht mit dem Server abgeglichen werden')]);
  expect(useAfterSaleStore.getState()).toMatchObject({ pagerApplies: false });
  // It is compared once more with the payment, and what is said then is not left to the next guest.
  usePaymentStore.setState({ visible: true });
  expect(await loadedTicketChangedBlocked('pay')).toBe(false);
  endCheckout();
  expect(toasts()).toEqual([]);
});

test('once it is paid, nobody is asked to check the amount any more', async ({ service: { shop } }) => {
  offer(promotion({ id: 'unchecked' }));
  shop.failures = [{ kind: 'unreachable' }];
  await handleCheckout();
  const asked = useNoticeStore.getState().toasts.map(({ text }) => text);
  endCheckout();
  expect([asked, toasts()]).toEqual([[expect.stringContaining('Bitte den Betrag prüfen')], []]);
});

test('a gift card in the cart asks to be paid only until the guest pays', async () => {
  sellGiftCard(5000, { expiryMonths: 6, description: null });
  const asked = useNoticeStore.getState().toasts.map(({ text }) => text);
  await handleCheckout();
  expect([asked, toasts()]).toEqual([[expect.stringContaining('jetzt kassieren')], []]);
});

test('a gift card beside a discount is refused before anybody counts cash', async () => {
  sellGiftCard(5000, { expiryMonths: 6, description: null });
  cart().setItemDiscount(0, { type: 'PERCENTAGE', value: 10 });
  await handleCheckout();
  expect([state(), alerts()]).toEqual([['idle', false], ['Gutschein']]);
});

test('a ticket that is paid in part goes on to be paid, whatever others did to it', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  cart().loadFromTicket(structuredClone(ticket) as OrderRecord);
  ticket?.items.push(...ticket.items.slice(0, 1));
  await handleCheckout();
  expect([state(), alerts()]).toEqual([['idle', false], ['Bon auf anderem Gerät geändert']]);
  cart().setPaidSplitLegs([{ paymentTypeId: 'pay-cash', paymentTypeName: 'Bargeld', isCash: true, amountCents: 100 }]);
  await handleCheckout();
  expect([state(), alerts()]).toEqual([['paying', true], []]);
});

test.for<[string, () => void]>([
  ['screen closes', () => close()],
  ['day is closed', () => useRegisterStatusStore.getState().applyDayClosed(null)],
  ['cart is emptied', () => cart().clearCart()],
  [
    'next sale begins',
    () => {
      cart().clearCart();
      cart().addItem(product('tee', 300));
    },
  ],
])('no payment begins when the %s meanwhile', async ([, happen]) => {
  const payment = handleCheckout();
  expect(useSellingStore.getState().checkout).toBe('paying');
  happen();
  await payment;
  expect([...state(), alerts()]).toEqual(['idle', false, []]);
});
