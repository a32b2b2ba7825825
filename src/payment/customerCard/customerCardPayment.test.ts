import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { cart, toasts } from '../../../fixtures/cart.ts';
import {
  alert,
  checkout,
  choose,
  lastPayments,
  onSuccess,
  openDialog,
  payment,
  press,
  startPayments,
  until,
} from '../../../fixtures/checkout.ts';
import { test as base } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { handlePay } from '../paying/handlePay.ts';
import { typeAmount } from '../paying/paymentEntry.ts';
import { addLeg } from '../paying/splitLegs.ts';
import {
  ccConfirmDebit,
  closeCustomerCardPay,
  endCustomerCardPay,
  lookUpTypedUid,
  useCustomerCardStore,
} from './customerCardPayment.ts';
import { returnAbandonedDebits } from './openDebits.ts';

interface Counter {
  shop: Shop;
  /** The card of a guest who has paid in CHF 30.00. */
  card: Shop['cardAccounts'][number];
  /** Leaves the checkout, as when the screen goes. */
  leave: () => void;
}

/** A loaf of bread for CHF 4.20 is at the checkout. */
const test = base.extend<{ counter: Counter }>({
  counter: async ({ service: { shop } }, use) => {
    const [card] = shop.cardAccounts;
    if (!card) throw new Error('Nobody has a card.');
    await use({ shop, card, leave: await checkout(shop) });
    endCustomerCardPay();
  },
});

beforeEach(startPayments);

const dialog = useCustomerCardStore.getState;
const WISHES = 'open_wishes_v1';
/** A debit as an earlier try has left it. */
const leftDebit = (key: string, noted: object) => ({
  key,
  about: `card debit ${key}`,
  digest: 'd',
  at: Date.now(),
  noted,
});
const loseAnswer = (shop: Shop, times = 1) => {
  shop.failures = [{ kind: 'lost', path: '/debit', times }];
};
const holds = ({ cardHolds }: Shop) => cardHolds.map(({ amountCents, state }) => `${amountCents} ${state}`);

async function holdCard(uid: string): Promise<void> {
  choose('Kundenkarte');
  await until(() => expect(dialog().visit).not.toBe(null));
  await lookUpTypedUid(uid);
}

test('a card pays what it can, and cash the rest', async ({ counter: { shop, card } }) => {
  card.balanceCents = 300;
  await holdCard(card.cardUid.toLowerCase().replace(/(..)/g, '$1:'));
  await ccConfirmDebit();
  expect(toasts()).toEqual(['Kundenkarte: CHF 3.00 abgebucht – Rest CHF 1.20 mit anderer Zahlart']);
  expect([dialog().visit, cart().paidSplitLegs?.[0]?.paymentTypeName]).toEqual([
    null,
    'Kundenkarte Anneliese Baumgartner-Schürch',
  ]);
  choose('Bargeld');
  typeAmount('1.20');
  await addLeg();
  await handlePay();
  expect([lastPayments(shop), holds(shop), card.balanceCents]).toEqual([
    ['CUSTOMER_CARD 300+0', 'CASH 120+0'],
    ['300 PAID'],
    0,
  ]);
});

test('a card that pays for everything completes the sale, also after a double tap', async ({ counter }) => {
  const { shop, card } = counter;
  await holdCard(card.cardUid);
  await Promise.all([ccConfirmDebit(), ccConfirmDebit()]);
  expect([onSuccess.mock.calls.length, lastPayments(shop), card.balanceCents]).toEqual([
    1,
    ['CUSTOMER_CARD 420+0'],
    2580,
  ]);
  expect(await storage.get(WISHES)).toBe('[]');
});

test('a debit whose answer got lost is repeated, not made again', async ({ counter: { shop, card } }) => {
  loseAnswer(shop);
  await holdCard(card.cardUid);
  await ccConfirmDebit();
  expect(alert()?.text).toBe('Bitte nochmals versuchen.');
  expect(await storage.get(WISHES)).toContain(shop.cardHolds[0]?.clientKey);
  press('OK');
  await ccConfirmDebit();
  expect([lastPayments(shop), holds(shop)]).toEqual([['CUSTOMER_CARD 420+0'], ['420 PAID']]);
});

test('where the service only says that it knows the debit, staff read when the money is free again', async ({
  counter,
}) => {
  const { shop, card } = counter;
  shop.habits.knownKey = 'refuses';
  loseAnswer(shop);
  await holdCard(card.cardUid);
  await ccConfirmDebit();
  press('OK');
  await ccConfirmDebit();
  expect(alert()?.text).toMatch(/Es geht spätestens nach 72 Stunden automatisch zurück auf die Karte/);
  press('OK');
  await ccConfirmDebit();
  expect([lastPayments(shop), holds(shop)]).toEqual([['CUSTOMER_CARD 420+0'], ['420 HELD', '420 PAID']]);
});

test('what such a debit took goes back once the guest pays in another way', async ({ counter: { shop, card } }) => {
  loseAnswer(shop, 2);
  await holdCard(card.cardUid);
  await ccConfirmDebit();
  closeCustomerCardPay();
  await returnAbandonedDebits();
  expect([holds(shop), card.balanceCents]).toEqual([['420 RELEASED'], 3000]);
  await holdCard(card.cardUid);
  await ccConfirmDebit();
  expect([holds(shop), card.balanceCents]).toEqual([['420 RELEASED', '420 PAID'], 2580]);
});

test('what an earlier run may have taken goes back, and waits for that until the service answers', async ({
  counter: { shop, card },
}) => {
  const debit = { accountId: card.id, amountCents: 900 };
  await storage.set(WISHES, JSON.stringify([leftDebit('done', debit), leftDebit('never sent', debit)]));
  shop.cardHolds.push({ id: 'hold', clientKey: 'done', ...debit, state: 'HELD' });
  card.balanceCents -= 900;
  for (const failure of [
    { status: 503, path: '/release' },
    // The day is closed: this says nothing of what was taken before.
    { status: 423, path: '/debit' },
  ]) {
    shop.failures = [{ kind: 'refuse', ...failure }];
    await returnAbandonedDebits();
    expect(JSON.parse((await storage.get(WISHES)) ?? '')).toHaveLength(2);
  }
  shop.failures = [];
  await returnAbandonedDebits();
  expect([holds(shop), card.balanceCents, await storage.get(WISHES)]).toEqual([
    ['900 RELEASED', '900 RELEASED'],
    3000,
    '[]',
  ]);
});

test('money that pays this sale stays with it while an earlier debit is given back', async ({ counter }) => {
  const { shop, card } = counter;
  card.balanceCents = 300;
  await holdCard(card.cardUid);
  const earlier = leftDebit('earlier', { accountId: card.id, amountCents: 100 });
  shop.cardHolds.push({ id: 'hold', clientKey: 'earlier', accountId: card.id, amountCents: 100, state: 'HELD' });
  await storage.set(WISHES, JSON.stringify([earlier]));
  shop.failures = [
    { kind: 'slow', path: '/debit', ms: 300, times: 1 },
    { kind: 'slow', path: '/debit', ms: 600, times: 1 },
  ];
  const paid = ccConfirmDebit();
  await until(async () => expect(JSON.parse((await storage.get(WISHES)) ?? '')).toHaveLength(2));
  const returned = returnAbandonedDebits();
  await Promise.all([paid, returned]);
  expect(holds(shop)).toEqual(['100 RELEASED', '300 HELD']);
});

test('a bill that was paid elsewhere while the guest looked for the card takes nothing off it', async ({ counter }) => {
  const { shop, card, leave } = counter;
  leave();
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  cart().loadFromTicket((await api.get<OrderRecord>(`/pos/orders/${ticket?.id}`)).data);
  const close = await openDialog();
  await holdCard(card.cardUid);
  Object.assign(ticket ?? {}, { status: 'COMPLETED', ticketStatus: 'PAID' });
  await ccConfirmDebit();
  expect([alert()?.title, holds(shop)]).toEqual(['Bon auf anderem Gerät geändert', []]);
  close();
});

test('a balance that changed meanwhile is shown anew', async ({ counter: { shop, card } }) => {
  await holdCard(card.cardUid);
  card.balanceCents = 250;
  await ccConfirmDebit();
  expect([alert()?.text, dialog().account?.availableCents, dialog().busy]).toEqual([
    'Nicht genug Guthaben – verfügbar sind CHF 2.50.',
    250,
    false,
  ]);
  press('OK');
  await ccConfirmDebit();
  expect([holds(shop), payment().paidSplitLegs[0]?.amountCents]).toEqual([['250 HELD'], 250]);
});

test.for<[string, string, string, boolean]>([
  ['04A1B2', 'Fehler', 'Ungültige Karten-UID', true],
  ['04A1B2C3', 'Kundenkarte', 'Diese Karte hat kein Guthaben-Konto.', false],
  ['04A17C5200E382', 'Luca Ferrari', 'Kein Guthaben verfügbar (Guthaben CHF 0.00,', false],
])('the card %s pays nothing, and the cashier hears why', async ([uid, title, text, staysOpen], { counter }) => {
  await holdCard(uid);
  expect(alert()).toMatchObject({ title, text: expect.stringContaining(text) });
  expect([dialog().visit !== null, counter.shop.cardHolds]).toEqual([staysOpen, []]);
});

test('a lookup keeps its dialog open, and one for a guest who has left shows nothing', async ({ counter }) => {
  const { shop, card, leave } = counter;
  shop.failures = [{ kind: 'slow', path: '/by-uid/', ms: 100, times: 1 }];
  const lookup = holdCard(card.cardUid);
  await until(() => expect(dialog().busy).toBe(true));
  closeCustomerCardPay();
  expect(dialog().visit).not.toBe(null);
  leave();
  await lookup;
  expect(dialog()).toMatchObject({ visit: null, account: null, busy: false });
});

test('a debit outlives its screen: the money stays with the sale', async ({ counter: { shop, card, leave } }) => {
  await holdCard(card.cardUid);
  shop.failures = [{ kind: 'slow', path: '/debit', ms: 100, times: 1 }];
  const paid = ccConfirmDebit();
  leave();
  await paid;
  expect([holds(shop), cart().paidSplitLegs?.[0]?.amountCents, onSuccess.mock.calls]).toEqual([['420 HELD'], 420, []]);
});
