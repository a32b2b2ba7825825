/*
 * Checks how money for a special order gets into the cart when the order changes at another
 * register meanwhile. Each test starts with enter, which gives two views of one necklace: the copy
 * that the visit has loaded, and the record in the demo shop. Changing the record plays the other
 * register, while the copy grows old. The steps ask before they act, so a test starts one without
 * awaiting it, changes the record or reads the question, presses the button and only then awaits
 * the end.
 */
import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { cart, startCart } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { addSpecialToCart, cancelSpecialOrder, chargeRest } from './specialOrderSteps.ts';
import { createSpecialOrdersVisit } from './specialOrdersVisit.ts';

beforeEach(() => {
  startPayments();
  startCart();
});

/** The list was loaded a while ago. */
async function enter(shop: Shop) {
  // The list can only be loaded once somebody is signed in, and necklace is looked up in that
  // loaded list. It does not follow later changes to booked.
  await signIn(shop);
  const visit = createSpecialOrdersVisit();
  visit.open();
  await visit.load();
  const necklace = visit.list.getState().items?.find(({ id }) => id === 'special-207');
  const booked = shop.specialOrders.find(({ id }) => id === 'special-207');
  if (!necklace || !booked) throw new Error('Nobody has ordered the necklace.');
  const shown = () => visit.store.getState().shown;
  // Charges the order that is shown, or the loaded copy where none is, as after the rest went into
  // the cart and the dialog closed. Asking for an amount and going to the selling screen do
  // nothing here.
  const charge = () =>
    chargeRest(
      visit,
      shown() ?? necklace,
      () => {},
      () => {},
    );
  return { visit, necklace, booked, shown, charge };
}

test('a deposit that another register has taken since counts for the rest', async ({ service: { shop } }) => {
  const { visit, necklace, booked, shown, charge } = await enter(shop);
  booked.deposits.push({ orderId: 'elsewhere', cents: 20000 });
  visit.choose(necklace);
  await until(() => expect(shown()?.depositCents).toBe(50000));
  const charging = charge();
  // Comes in while the question is open. Of 90000 cents, 50000 were paid when it was asked and
  // 60000 are when it is answered, so 30000 may be charged and not 40000.
  booked.deposits.push({ orderId: 'just now', cents: 10000 });
  await visit.load({ silent: true });
  press('Rest kassieren');
  await charging;
  expect(cart().items.map(({ product }) => product.basePriceCents)).toEqual([30000]);
  await charge(); // it lies in the cart already
  expect([cart().items.length, alert()]).toEqual([1, undefined]);
});

test('while its deposit lies in the cart, no rest is charged: it counts only once it is paid', async ({
  service: { shop },
}) => {
  const { visit, necklace, charge } = await enter(shop);
  // The deposit in the cart carries the order's number, and chargeRest looks for that before
  // anything else. It goes straight to selling, so no question appears and the cart keeps its one
  // line.
  addSpecialToCart(visit, necklace, 10000, 'deposit', () => {});
  await charge();
  expect([cart().items.length, alert()]).toEqual([1, undefined]);
});

test('what went home meanwhile is not charged again', async ({ service: { shop } }) => {
  const { visit, necklace, booked, charge } = await enter(shop);
  visit.choose(necklace);
  const charging = charge();
  // The order is handed out between question and answer. Agreeing must then charge nothing,
  // although the order had a rest to pay when the question was asked.
  booked.status = 'PICKED_UP';
  await visit.load({ silent: true });
  press('Rest kassieren');
  await charging;
  expect(cart().items).toEqual([]);
});

test('whoever cancels it reads how much has to go back', async ({ service: { shop } }) => {
  const { visit, booked, necklace } = await enter(shop); // CHF 300 were paid on it
  // Not awaited yet: it stays pending until the question is answered, and the status is written
  // only after that.
  const cancelled = cancelSpecialOrder(visit, necklace);
  await until(() => expect(alert()?.text).toMatch(/stornieren\?\n\nCHF 300\.00 sind schon bezahlt und gehen zurück/));
  press('Stornieren');
  await cancelled;
  expect(booked.status).toBe('CANCELLED');
});

/**
 * What happens elsewhere, and the amounts that may lie in the cart afterwards. A deposit of 20000
 * on top of 30000 leaves 40000 of 90000; an order that is handed out or has a linked sale leaves
 * nothing to charge.
 */
const elsewhere: [string, (booked: Shop['specialOrders'][number]) => unknown, charged: number[]][] = [
  ['takes a deposit', ({ deposits }) => deposits.push({ orderId: 'elsewhere', cents: 20000 }), [40000]],
  ['hands it out', (booked) => Object.assign(booked, { status: 'PICKED_UP' }), []],
  ['links its sale', (booked) => Object.assign(booked, { orderId: 'elsewhere' }), []],
];
test.for(elsewhere)(
  'while its dialog stands open, another register %s',
  async ([, happen, charged], { service: { shop } }) => {
    const { visit, necklace, booked, charge } = await enter(shop);
    visit.chooseFilter('ARRIVED');
    visit.choose(necklace);
    await visit.load();
    // Nothing is loaded after this change, so the dialog still holds the old order. Only the
    // newest one, which chargeRest fetches once staff agree, can give the right amount.
    happen(booked);
    const charging = charge();
    press('Rest kassieren');
    await charging;
    expect(cart().items.map(({ product }) => product.basePriceCents)).toEqual(charged);
  },
);
