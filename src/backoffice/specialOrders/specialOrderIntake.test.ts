/*
 * Drives the form that takes in a special order against the demo shop, and checks both the form's
 * own state and what the service has booked in the end. openIntake makes a visit and an intake
 * upon it, opens both and types a customer, so a test only adds the goods. Choosing a piece from
 * the showcase fills description and price, typing changes them, and submit sends the whole. Where
 * the service takes part, the shop has to be prepared and signed in to before the form is opened.
 */
import { beforeEach, expect, test as plain, vi } from 'vitest';
import { changeTrade } from '../../../demo/changeTrade.ts';
import { fail } from '../../../demo/requests/failures.ts';
import { startCart } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { typedPieces } from './reservedProduct.ts';
import { createSpecialOrderIntake } from './specialOrderIntake.ts';
import { createSpecialOrdersVisit } from './specialOrdersVisit.ts';

beforeEach(() => {
  // Swallows warnings, so that requests which fail on purpose leave the test output readable.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  startPayments();
  startCart();
});

/**
 * The customer is typed with stray spaces and capitals, which must be gone from the booked order.
 * With isJewelry false, intake.reserved is null, which is why the tests reach it through optional
 * chaining.
 */
function openIntake(isJewelry = true) {
  const visit = createSpecialOrdersVisit();
  visit.open();
  const onClose = vi.fn();
  const intake = createSpecialOrderIntake(visit, isJewelry, onClose);
  intake.open();
  intake.customer.type('customerName', ' Nina Baumann ');
  intake.customer.type('email', 'Nina@Example.ch ');
  return { visit, intake, onClose };
}

test('a piece from the showcase sets price and description, and is kept back once', async ({ service: { shop } }) => {
  changeTrade(shop);
  await signIn(shop);
  const { visit, intake, onClose } = openIntake();
  const { reserved } = intake;
  reserved?.type('creolen');
  await until(() => expect(reserved?.store.getState().hits).toHaveLength(1));
  const [creoles] = reserved?.store.getState().hits ?? [];
  if (creoles) reserved?.choose(creoles);
  reserved?.typeQuantity('3');
  // Three pieces come to 267.00, that is 89.00 each. The amount typed next replaces this sum, and
  // "250,5" with its comma is booked as 25050 cents.
  expect(intake.ordered.getState()).toEqual({ description: creoles?.name, target: '267.00', notes: '' });
  intake.type({ target: '250,5' });

  const before = shop.specialOrders.length;
  // The first answer gets lost, so the form must stay open for another try. Both submits together
  // may add just one order, whatever became of the first.
  fail(shop, { kind: 'lost', path: 'POST /pos/special-orders', times: 1 });
  await intake.submit();
  expect(onClose).not.toHaveBeenCalled();
  press('OK');
  await intake.submit();
  expect(shop.specialOrders).toHaveLength(before + 1);
  expect(shop.specialOrders.at(-1)).toMatchObject({
    kind: 'LAYAWAY',
    customerName: 'Nina Baumann',
    customerEmail: 'nina@example.ch',
    targetCents: 25050,
    reservedQty: 3,
  });
  // Two bookings would have kept back 6 pieces instead of 3.
  expect(shop.stock.find(({ productId }) => productId === 'creolen')?.reservedQuantity).toBe(3);
  expect(onClose).toHaveBeenCalled();
  expect(visit.store.getState().shown?.status).toBe('ORDERED');
});

test('the code of a size brings its price and its stock; a register’s price of 0 is none', async ({
  service: { shop },
}) => {
  changeTrade(shop);
  const [ring] = shop.menu.flatMap(({ products }) => products).filter(({ id }) => id === 'trauring-gelbgold');
  const wide = ring?.variants.find(({ name }) => name === 'Weite 60');
  // With 0 as its register price the ring must still cost 128000 cents when it is found by name: 0
  // counts as no price, not as free.
  if (ring) ring.posPriceCents = 0;
  await signIn(shop);
  await useMenuStore.getState().load();
  const { reserved } = openIntake().intake;
  // Clears the search after reading the hit. Otherwise the next call could be content with hits of
  // the search before.
  const found = async (search: string) => {
    reserved?.type(search);
    await until(() => expect(reserved?.store.getState().hits[0]).toBeDefined());
    const [{ name, priceCents, stock } = { name: '' }] = reserved?.store.getState().hits ?? [];
    reserved?.type('');
    return [name, priceCents, stock];
  };
  // The code belongs to one size and brings that size's price and its 3 pieces; the name finds the
  // product as a whole, with 9.
  expect(await found(wide?.ean ?? '')).toEqual(['Trauring Gold (Weite 60)', 134000, 3]);
  expect(await found('trauring')).toEqual(['Trauring Gold', 128000, 9]);
});

// A description that still equals the name brought by the last choice counts as untyped, so
// "Creolen" replaces "Perlencollier". "Creolen, mit Gravur" differs from the brought name and
// therefore survives the choice of "Ohrstecker".
plain('another piece has its own name, unless somebody has typed what it is', () => {
  const { intake } = openIntake();
  const choose = (name: string) => intake.reserved?.choose({ id: name, name, priceCents: 8900, stock: 1 });
  choose('Perlencollier');
  intake.reserved?.remove();
  choose('Creolen');
  expect(intake.ordered.getState().description).toBe('Creolen');
  intake.type({ description: 'Creolen, mit Gravur' });
  choose('Ohrstecker');
  expect(intake.ordered.getState().description).toBe('Creolen, mit Gravur');
});

// openIntake has filled in the customer, so the description is all that the alert may name.
test('what is missing is named, and nothing is sent', async ({ service: { shop } }) => {
  await signIn(shop);
  const { intake } = openIntake(false);
  const before = shop.specialOrders.length;
  await intake.submit();
  expect(alert()?.text).toBe('Bitte ergänzen:\n• Beschreibung');
  expect(shop.specialOrders).toHaveLength(before);
  expect(intake.reserved).toBeNull();
});

// Leading digits count and the rest is dropped, so "2x" is 2. Zero or an empty field falls back to
// one piece.
test.for([
  ['3', 3],
  ['2x', 2],
  ['0', 1],
  ['', 1],
] as const)('"%s" pieces count as %i', ([text, pieces]) => expect(typedPieces(text)).toBe(pieces));
