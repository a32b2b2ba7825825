/*
 * Plays changes on the shared cart and checks which line openLineAfter leaves open. openAfter
 * feeds the key from one step into the next and turns the last one into a product id. The cart is
 * set up before each test but carries on between the openAfter calls within one, so later checks
 * build on lines added earlier.
 */
import { beforeEach, expect, test } from 'vitest';
import { add, cart, product, startCart } from '../../../fixtures/cart.ts';
import { openLineAfter } from './openLine.ts';

const [coffee, roll] = [product('coffee', 450), product('roll', 120)];

/** The product of the line that is open after these steps; each one is drawn. */
function openAfter(...steps: (() => unknown)[]): string | undefined {
  let open: number | undefined;
  for (const step of steps) {
    // Taken before the step runs, because openLineAfter finds the touched line by comparing the
    // quantities of the two lists.
    const before = cart().items;
    step();
    open = openLineAfter(open, before, cart().items);
  }
  return cart().items.find(({ key }) => key === open)?.product.id;
}

beforeEach(startCart);

test('the line that was touched last is open, wherever it stands', () => {
  const both = [() => add(coffee), () => add(roll)];
  expect(openAfter(...both)).toBe('roll');
  expect(openAfter(() => add(coffee))).toBe('coffee');
  expect(
    openAfter(
      () => add(roll),
      () => cart().setDiscount(null),
    ),
  ).toBe('roll');
  // Roll stands at index 1 since the first check. Once it is gone, no remaining line differs, so
  // openLineAfter keeps the old key and openAfter finds no line for it.
  expect(
    openAfter(
      () => add(roll),
      () => cart().updateQuantity(1, 0),
    ),
  ).toBeUndefined();
});

test('a table that was loaded has no open line until something is added', () => {
  const items = [
    { productId: 'coffee', productName: 'Kaffee', quantity: 2, lineGrossCents: 900, unitBasePriceCents: 450 },
  ];
  const load = () => cart().loadFromTicket({ id: 't', ticketNumber: 'T-1', items } as never);
  // The loaded line has a new key and ordered pieces, which closes the roll that was open before.
  expect(openAfter(() => add(roll), load)).toBeUndefined();
  expect(openAfter(load, () => add(coffee))).toBe('coffee');

  // Wanted otherwise, it is a line of its own beside those that were ordered.
  cart().updateItemNote(0, 'koffeinfrei');
  expect(cart().items.map(({ quantity, orderedPieces }) => [quantity, orderedPieces])).toEqual([
    [2, 2],
    [1, 0],
  ]);
});
