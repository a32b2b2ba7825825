import { beforeEach, expect, test } from 'vitest';
import {
  add,
  alerts,
  cart,
  lines,
  offer,
  onOrder,
  onPart,
  onTicket,
  product,
  promotion,
  startCart,
} from '../../../fixtures/cart.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { useCartStore } from '../cartStore.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { freshCart } from './cartState.ts';

beforeEach(startCart);

const coffee = product('coffee', 450);
const opened = product('open', 500, { openPrice: true });
const small = { id: 's', name: 'S', priceCents: 450 };
const milk = { id: 'm', name: 'Milch', priceCents: 50 };
const oat = { id: 'o', name: 'Hafer', priceCents: 50 };
const hot = { groupId: 'g', groupName: 'Art', optionName: 'heiss', priceCents: 0 };
const tenPercent = { type: 'PERCENTAGE', value: 10 } as const;
const ticketLine: CartLine = {
  product: product('coffee', 450),
  addons: [],
  selectedOptions: [],
  quantity: 1,
  orderedPieces: 1,
};

type Added = Parameters<typeof add>[1] & { product?: MenuProduct };
test.each<[string, Partial<CartLine> | Added, Added, boolean]>([
  ['the same', {}, {}, true],
  ['another variant', {}, { variant: small }, false],
  ['add-ons in another order', { addons: [milk, oat] }, { addons: [oat, milk] }, true],
  ['another option', { selectedOptions: [hot] }, { selectedOptions: [{ ...hot, optionName: 'kalt' }] }, false],
  ['an option at another price', { selectedOptions: [hot] }, { selectedOptions: [{ ...hot, priceCents: 50 }] }, true],
  ['a note', {}, { note: 'heiss' }, false],
  ['an open price, notes apart in blanks', { product: opened, note: 'a' }, { product: opened, note: ' a ' }, true],
  ['another open price', { product: opened }, { product: { ...opened, basePriceCents: 600 } }, false],
  ['a serial number', {}, { serialNumber: 'SN1' }, false],
  ['beside a serial number', { serialNumber: 'SN1' }, {}, false],
  ['a measured quantity', { measuredQty: 0.5 }, { measuredQty: 0.5 }, false],
  ['a discount', {}, { itemDiscount: tenPercent }, false],
  ['beside a discount', { itemDiscount: tenPercent }, {}, false],
  ['no course beside a course', { course: 2 }, {}, true],
  ['another course', { course: 2 }, { course: 1 }, false],
  ['a course beside none', {}, { course: 1 }, false],
  ['not from the catalogue beside a catalogue line', {}, { fromCatalogue: false }, false],
])('a second unit: %s', (_, first: Added, second, joins) => {
  add(first.product ?? coffee, first);
  add(second.product ?? coffee, second);
  expect(cart().items).toHaveLength(joins ? 1 : 2);
  expect(cart().getItemCount()).toBe(2);
});

test.each<[string, Partial<CartLine>, boolean, boolean]>([
  ['at the same price', {}, false, true],
  ['while a promotion is in reach', {}, true, false],
  ['with options in words', { optionsText: 'gross' }, false, false],
  ['at another price', { product: product('coffee', 400) }, false, false],
  ['with a stored promotion', { promotionId: 'x' }, false, false],
])('a unit from the catalogue beside a ticket line %s', (_, stored, hasPromotion, joins) => {
  if (hasPromotion) offer(promotion({ minOrderCents: 5000 }));
  useCartStore.setState({ items: [{ ...ticketLine, ...stored }], ...onTicket });
  add(coffee);
  expect(cart().items).toHaveLength(joins ? 1 : 2);
});

test('a unit joins the line that a promotion has reduced, whose discount grows along', () => {
  offer(promotion({ discountType: 'BUNDLE_X_FOR_Y', bundleBuy: 3, bundlePay: 2 }));
  add(coffee, { quantity: 2 });
  expect(lines()).toEqual(['2 coffee 900']);
  add(coffee);
  expect(lines()).toEqual(['3 coffee 900']);
  cart().updateQuantity(0, 6);
  expect(lines()).toEqual(['6 coffee 1800']);
});

test('an open price has to be entered', () => {
  add({ ...opened, basePriceCents: 0 });
  expect([alerts(), cart().items]).toEqual([['open'], []]);
});

test('a price override holds for each unit', () => {
  add(coffee, { quantity: 2, itemDiscount: { type: 'FIXED', value: 100 }, overrideUnitCents: 400 });
  cart().updateQuantity(0, 3);
  expect(lines()).toEqual(['3 coffee 1200']);
  cart().setItemDiscount(0, null);
  cart().updateQuantity(0, 2);
  expect(lines()).toEqual(['2 coffee 900']);
});

test('money that was taken in stops whatever makes the sale smaller', () => {
  add(coffee, { quantity: 2 });
  cart().setTipCents(100);
  cart().setPaidSplitLegs([{ paymentTypeId: 'c', paymentTypeName: 'Bar', isCash: true, amountCents: 500 }]);
  const before = cart().items;
  const refused = [
    () => cart().removeItem(0),
    () => cart().updateQuantity(0, 1),
    () => cart().replaceItem(0, coffee),
    () => cart().setItemDiscount(0, tenPercent),
    () => cart().setDiscount({ ...tenPercent, amountCents: 0 }),
    () => cart().setTipCents(50),
  ];
  for (const action of refused) {
    action();
    expect(alerts()).toEqual(['Geld ist schon erfasst']);
  }
  expect([cart().items, cart().discount, cart().tipCents]).toEqual([before, null, 100]);

  cart().updateQuantity(0, 3);
  cart().setTipCents(200);
  cart().setItemDiscount(0, null);
  cart().setDiscount(null);
  add(product('cake', 600));
  expect([lines(), cart().tipCents, alerts()]).toEqual([['3 coffee 1350', '1 cake 600'], 200, []]);
});

test('a locked loaded order takes no change', () => {
  useCartStore.setState({ items: [ticketLine], ...onOrder });
  const { items } = cart();
  for (const action of [
    () => add(coffee),
    () => cart().removeItem(0),
    () => cart().updateQuantity(0, 2),
    () => cart().replaceItem(0, coffee),
    () => cart().setDiscount({ ...tenPercent, amountCents: 0 }),
  ]) {
    action();
    expect(alerts()).toEqual(['Online-Auftrag']);
  }
  cart().setItemDiscount(0, tenPercent);
  cart().setVoucherCode('GS-1');
  expect([cart().items, cart().discount, cart().voucherCode, alerts()]).toEqual([items, null, null, []]);
});

test('a line that keeps its stored price keeps its quantity, and can be removed', () => {
  const storedDeduction = { itemDiscount: { type: 'FIXED', value: 50 }, storedDeduction: true } as const;
  useCartStore.setState({
    items: [{ ...ticketLine, ...storedDeduction }],
    ...onTicket,
  });
  cart().updateQuantity(0, 2);
  cart().replaceItem(0, ticketLine.product, { quantity: 2 });
  expect([alerts(), lines()]).toEqual([['Rabatt', 'Rabatt'], ['1 coffee 400']]);
  cart().updateQuantity(0, 0);
  expect(lines()).toEqual([]);
});

test('a part of a split bill keeps what its lines were stored at, also with a new note', () => {
  const storedDeduction = { itemDiscount: { type: 'FIXED', value: 50 }, storedDeduction: true } as const;
  useCartStore.setState({ items: [{ ...ticketLine, ...storedDeduction }], ...onPart });
  const { product, itemDiscount } = cart().items[0] as CartLine;
  cart().replaceItem(0, product, { note: 'schnell', itemDiscount });
  expect([cart().items[0]?.note, lines()]).toEqual(['schnell', ['1 coffee 400']]);
  cart().replaceItem(0, product, { note: 'schnell', itemDiscount: { type: 'FIXED', value: 100 } });
  expect(lines()).toEqual(['1 coffee 450']);
});

test('editing a line', () => {
  offer(promotion());
  add(coffee);
  const { itemDiscount } = cart().items[0] as CartLine;
  cart().replaceItem(0, coffee, { addons: [milk], quantity: 2, note: 'heiss', serialNumber: ' SN ' });
  expect(cart().items[0]).toMatchObject({ itemDiscount, promotionId: 'promotion', note: 'heiss', serialNumber: 'SN' });
  expect(lines()).toEqual(['2 coffee 900']);
  cart().replaceItem(0, coffee, { quantity: 2, note: '', itemDiscount: null });
  expect(cart().items[0]?.promoEligible).toBeUndefined();
  expect(lines()).toEqual(['2 coffee 900']);
  cart().replaceItem(5, coffee);
  expect(cart().items).toHaveLength(1);
});

test('two machines are never sold under one serial number', () => {
  add(coffee, { serialNumber: 'SN1' });
  cart().updateQuantity(0, 2);
  expect([lines(), alerts()]).toEqual([['1 coffee 450'], ['Seriennummer']]);
  cart().updateQuantity(0, 0);
  expect(lines()).toEqual([]);
});

test('a loaded line keeps its options in words until others are chosen', () => {
  const stored = { loadedVariantId: 'v', optionsText: 'Gross, ohne Zwiebeln', ticketPromoEligible: true } as const;
  useCartStore.setState({ items: [{ ...ticketLine, ...stored }], ...onTicket });
  cart().replaceItem(0, ticketLine.product, { note: 'schnell' });
  expect(cart().items[0]).toMatchObject({ ...stored, note: 'schnell' });
  cart().replaceItem(0, ticketLine.product, { addons: [milk] });
  expect([cart().items[0]?.loadedVariantId, cart().items[0]?.optionsText]).toEqual([undefined, undefined]);
});

test.each([
  ['−', () => cart().updateQuantity(0, 0)],
  ['a swipe', () => cart().removeItem(0)],
])('when the last line goes by %s, the next guest begins with nothing of the last one', (_, takeOut) => {
  const stays = { tableNumber: '5', fulfillmentType: 'DELIVERY', phoneCustomer: { name: 'Nina', phone: '' } } as const;
  useCartStore.setState({
    ...stays,
    items: [ticketLine],
    ...onTicket,
    loadedTicketItems: [{ id: 'l', productName: 'Kaffee', quantity: 1 }],
    loadedReservationId: 'r',
    vPointsRedeem: { userId: 'u', userNumber: '1', amountCents: 100 },
    discount: { type: 'FIXED', value: 0, amountCents: 100 },
    voucherCode: 'GS-1',
    tipCents: 50,
    ageConfirmed: 18,
    businessCustomer: { id: 'hotel', companyName: 'Hotel' },
    customer: { name: 'Huber' },
    note: 'Fenster',
    stampEmail: 'huber@example.com',
  });
  takeOut();
  expect(cart()).toMatchObject({ ...freshCart, ...stays });
});

test('guests who have ordered nothing yet keep their ticket when a wrong tap is taken back', () => {
  const seated = { ...onTicket, loadedReservationId: 'r' };
  useCartStore.setState({ items: [ticketLine], ...seated });
  cart().removeItem(0);
  expect(cart()).toMatchObject({ items: [], ...seated });
});

test('a discount larger than the goods is said once', () => {
  for (const id of ['a', 'b', 'c']) add(product(id, id === 'a' ? 2800 : 1600));
  cart().setDiscount({ type: 'FIXED', value: 0, amountCents: 5000 });
  cart().removeItem(0);
  expect(alerts()).toEqual(['Gutschein']);
  cart().removeItem(0);
  cart().removeItem(0);
  expect(alerts()).toEqual([]);
});
