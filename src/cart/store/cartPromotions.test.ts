import { beforeEach, expect, test } from 'vitest';
import { add, cart, offer, onPart, product, promotion, startCart } from '../../../fixtures/cart.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useCartStore } from '../cartStore.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { freeItemPromoCartHint, freeItemPromoOrderFields } from './cartPromotions.ts';

const { t } = useLanguageStore.getState();
beforeEach(startCart);

const cola = product('cola', 400, { name: 'Cola' });
const freeCola = (name = 'Apéro') =>
  promotion({
    name,
    discountType: 'FREE_ITEM',
    discountValue: 2,
    minOrderCents: 3000,
    scope: 'PRODUCT',
    productIds: ['cola'],
  });

test('the cart says what is free and what is missing for it', () => {
  offer(freeCola());
  add(cola);
  expect(freeItemPromoCartHint(cart(), t)).toContain('Noch CHF 30.00 bis 2× Cola gratis.');
  add(product('stool', 4000));
  expect(freeItemPromoCartHint(cart(), t)).toBe('1× Cola gratis — wird abgezogen.');
  offer();
  expect(freeItemPromoCartHint(cart(), t)).toBeNull();
});

test.each([
  ['Apéro', 'cola', 'Rechnung geteilt: «Apéro» gilt nur'],
  ['', 'cola', 'Rechnung geteilt: «Aktion» gilt nur'],
  ['Apéro', 'stool', null],
])('a split part under the promotion "%s" with %s', (name, productId, hint) => {
  offer(freeCola(name));
  add(product(productId, 400));
  useCartStore.setState(onPart);
  const text = freeItemPromoCartHint(cart(), t);
  if (hint) expect(text).toContain(hint);
  else expect(text).toBeNull();
});

const share = { promotionId: 'p', promotionName: 'Apéro', discountCents: 800 };
const booked = { promotionId: 'p', promotionName: 'Apéro', unitPriceCents: 400 };
test.each<[string, Partial<CartLine>, object]>([
  ['no promotion', {}, {}],
  [
    'free units',
    { freeItemPromo: { ...share, freeQuantity: 2 } },
    { ...booked, optionsText: 'Gross, Gratis (Aktion Apéro)' },
  ],
  ['a ticket promotion', { ticketPromo: share }, { ...booked, optionsText: 'Gross' }],
  ['a promotion that gives nothing', { ticketPromo: { ...share, discountCents: 0 } }, {}],
])('a line with %s is booked with its fields', (_, fields, expected) => {
  const line: CartLine = { product: cola, addons: [], selectedOptions: [], quantity: 2, ...fields };
  expect(freeItemPromoOrderFields(line, 400, 'Gross', t)).toEqual(expected);
});

test('promotions are checked before payment only where they can matter', () => {
  add(cola);
  expect(cart().promotionCheckNeeded()).toBe(false);
  offer(freeCola());
  expect(cart().promotionCheckNeeded()).toBe(true);
  cart().setItemDiscount(0, { type: 'FIXED', value: 10 });
  expect(cart().promotionCheckNeeded()).toBe(false);
});
