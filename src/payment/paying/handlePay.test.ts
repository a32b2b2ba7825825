import { beforeEach, expect, vi } from 'vitest';
import { lineOf } from '../../../demo/goods/prices.ts';
import { cart } from '../../../fixtures/cart.ts';
import {
  alert,
  checkout,
  choose,
  lastPayments,
  onSuccess,
  openDialog,
  payment,
  press,
  signIn,
  startPayments,
} from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { billCustomerCardTab } from '../../loyalty/customerCardTabs.ts';
import { api } from '../../service/api.ts';
import { useOfflineStore } from '../../service/offlineStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { handleExternalTerminalConfirm } from './externalTerminal.ts';
import { handlePay } from './handlePay.ts';
import { watchPayment } from './openPayment.ts';
import { typeAmount } from './paymentEntry.ts';
import { setPaidSplitLegs } from './paymentStore.ts';
import { addLeg, toggleSplitMode } from './splitLegs.ts';

beforeEach(startPayments);

test('two taps on the pay key book one sale, and none before the cash is enough', async ({ service: { shop } }) => {
  const { length } = shop.orders;
  await checkout(shop);
  await handlePay();
  expect(shop.orders).toHaveLength(length);

  typeAmount('50.00');
  await Promise.all([handlePay(), handlePay()]);
  expect(shop.orders).toHaveLength(length + 1);
  expect(onSuccess).toHaveBeenCalledOnce();
});

test('a sale in three parts with a tip is paid to the Rappen', async ({ service: { shop } }) => {
  await checkout(shop);
  const totalCents = cart().getSettleTotalCents();
  cart().setTipCents(200);
  toggleSplitMode();
  typeAmount('1');
  await addLeg();
  choose('Karte extern');
  typeAmount('3');
  await handleExternalTerminalConfirm();
  expect(cart().paidSplitLegs).toMatchObject([{ amountCents: 100 }, { amountCents: 300 }]);

  await handleExternalTerminalConfirm();
  expect(lastPayments(shop)).toEqual(['CASH 100+0', 'EXT_TERMINAL 100+200', `EXT_TERMINAL ${totalCents - 200}+0`]);
  expect(cart().items).toEqual([]);
});

test('nobody pays a part with a deposit that nobody made', async ({ service: { shop } }) => {
  await checkout(shop);
  toggleSplitMode();
  choose('Online-Anzahlung');
  await addLeg();
  expect(payment().paidSplitLegs).toEqual([]);
});

test('too much collected is booked only after the difference went back, and asked for each time', async ({
  service: { shop },
}) => {
  const { length } = shop.orders;
  await checkout(shop);
  toggleSplitMode();
  await addLeg();
  setPaidSplitLegs(payment().paidSplitLegs.map((leg) => ({ ...leg, amountCents: leg.amountCents + 10 })));
  await handlePay();
  expect(alert()?.text).toContain('CHF 0.10 höher');
  press('Abbrechen');
  await handlePay();
  expect(shop.orders).toHaveLength(length);
  press('Differenz zurückgegeben – abschliessen');
  await vi.waitFor(() => expect(onSuccess).toHaveBeenCalled());
  expect(shop.orders).toHaveLength(length + 1);
  expect(alert()).toBeUndefined(); // nobody gives it back twice
});

test('a network that goes away turns no running payment into cash', async ({ service: { shop } }) => {
  const stopWatching = watchPayment();
  await checkout(shop);
  choose('Karte extern');
  shop.failures = [{ kind: 'slow', ms: 50, path: 'POST /pos/orders' }];
  const paying = handleExternalTerminalConfirm();
  useOfflineStore.setState({ isOnline: false });
  expect(payment().selectedType?.name).toBe('Karte extern');
  await paying;
  expect(lastPayments(shop)?.[0]).toContain('EXT_TERMINAL');
  expect(payment().selectedType?.name).toBe('Bargeld');
  stopWatching();
});

test('what others order on a ticket while it is being paid is not forgotten', async ({ service: { shop } }) => {
  await signIn(shop);
  const ticket = shop.orders.find(({ tableNumber }) => tableNumber === '5');
  cart().loadFromTicket((await api.get<OrderRecord>(`/pos/orders/${ticket?.id}`)).data);
  await openDialog();
  typeAmount('100');
  ticket?.items.push(...ticket.items.slice(0, 1));
  await handlePay();
  expect(alert()?.title).toBe('Bon auf anderem Gerät geändert');
  expect([ticket?.payments, payment().statusText, cart().items.length]).toEqual([[], '', 3]);
});

test.for(['Bargeld', 'Karte', 'Kundenkarte', 'Online-Anzahlung'])(
  'a table whose bill a gift card pays is done at once, also with %s chosen',
  async (name, { service: { shop } }) => {
    await signIn(shop);
    const ticket = shop.orders.find(({ tableNumber }) => tableNumber === '3');
    cart().loadFromTicket((await api.get<OrderRecord>(`/pos/orders/${ticket?.id}`)).data);
    await openDialog();
    cart().setDiscount({ type: 'FIXED', value: 0, amountCents: cart().getSettleTotalCents() });
    cart().setVoucherCode('GS-K7M2XQ94');
    choose(name);
    await handlePay();
    expect(payment().errorText).toBe('');
    // No card and no deposit gave anything.
    expect(ticket).toMatchObject({
      ticketStatus: 'PAID',
      payments: [{ paymentType: { code: 'CASH' }, amountCents: 0, tipCents: 0 }],
    });
  },
);

test('nobody pays the bill of a card that a guest has meanwhile paid at another register', async ({ service }) => {
  const { shop } = service;
  await signIn(shop);
  shop.features.customerCardTab = true;
  const guest = { cardUid: '04A1B2C3', firstName: 'Noah', lastName: 'Wüthrich' };
  const { data: tab } = await api.post<{ id: string }>('/pos/customer-cards', guest);
  await api.post('/pos/orders/save-ticket', { customerCardTabId: tab.id, items: [lineOf(shop, 'espresso')] });
  const { bill } = await billCustomerCardTab(tab.id);
  cart().loadFromTicket(bill);
  await openDialog();
  await vi.waitFor(() => expect(payment().loadedRefreshState).toBe('ok'));
  typeAmount('100');
  const payments = [{ paymentTypeId: 'pay-cash', amountCents: bill.totalCents }];
  await api.post(`/pos/orders/${bill.id}/pay`, { payments });
  shop.requests.length = 0;
  await handlePay();
  expect(alert()?.text).toMatch(/bereits bezahlt/);
  expect(shop.requests.filter(({ method }) => method === 'POST')).toEqual([]);
});
