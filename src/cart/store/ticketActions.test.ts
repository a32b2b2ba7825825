import { beforeEach, expect, test } from 'vitest';
import { add, alerts, cart, lines, offer, onPart, product, promotion, startCart } from '../../../fixtures/cart.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import type { TaxRate } from '../../shop/taxRates.ts';
import { useCartStore } from '../cartStore.ts';
import { resetVoucherMarks } from '../loaded/ticketDiscount.ts';

beforeEach(() => {
  startCart();
  resetVoucherMarks();
});

const soup: OrderLine = {
  id: 'l1',
  productId: 'soup',
  productName: 'Suppe',
  quantity: 2,
  unitBasePriceCents: 500,
  lineGrossCents: 1000,
  taxRatePercent: 2.6,
};
const ticket = (items: OrderLine[], fields: Partial<OrderRecord> = {}): OrderRecord => ({
  id: 't1',
  ticketNumber: '12',
  ticketStatus: 'SAVED',
  totalCents: items.reduce((sum, { lineGrossCents }) => sum + (lineGrossCents ?? 0), 0),
  items,
  ...fields,
});

test.each<[string, Partial<OrderLine>, string]>([
  ['at its price', {}, '2 soup 1000'],
  ['free', { lineGrossCents: 0 }, '2 soup 0'],
  ['250 less', { lineGrossCents: 750 }, '2 soup 750'],
  ['247 less, which no discount gives', { lineGrossCents: 753 }, '2 soup 753'],
  ['for more than its unit price says', { lineGrossCents: 1301 }, '2 soup 1301'],
  ['by weight', { quantity: 1, measuredQty: 0.5, unitBasePriceCents: 3200, lineGrossCents: 1600 }, '1 soup 1600'],
  [
    'by weight and reduced',
    { quantity: 1, measuredQty: 0.5, unitBasePriceCents: 3200, lineGrossCents: 1280 },
    '1 soup 1280',
  ],
  [
    'by weight, to the Rappen',
    { quantity: 1, measuredQty: 0.347, unitBasePriceCents: 2490, lineGrossCents: 866 },
    '1 soup 866',
  ],
  [
    'for less than its discount says',
    { lineGrossCents: 850, itemDiscount: { type: 'PERCENTAGE', value: 10 } },
    '2 soup 850',
  ],
  [
    'for more than its discount says',
    { lineGrossCents: 1000, itemDiscount: { type: 'PERCENTAGE', value: 10 } },
    '2 soup 1000',
  ],
  ['with its discount', { lineGrossCents: 900, itemDiscount: { type: 'PERCENTAGE', value: 10 } }, '2 soup 900'],
  ['without unit price', { unitBasePriceCents: 0 }, '2 soup 1000'],
  [
    'without any gross',
    { unitBasePriceCents: null, lineGrossCents: null, lineSubtotalCents: 975, lineTaxCents: 25 },
    '2 soup 1000',
  ],
  ['without product', { productId: null }, '2 loaded-l1 1000'],
  ['without product and id', { productId: null, id: undefined }, '2 loaded-item 1000'],
])('a ticket’s line that was stored %s', (_, fields, expected) => {
  cart().loadFromTicket(ticket([{ ...soup, ...fields }]));
  expect(lines()).toEqual([expected]);
});

test('a ticket that was stored at plain prices takes the promotions of today, another does not', () => {
  offer(promotion());
  cart().loadFromTicket(ticket([soup]));
  expect(lines()).toEqual(['2 soup 900']);
  cart().loadFromTicket(ticket([soup], { businessCustomerId: 'b' }));
  expect(lines()).toEqual(['2 soup 1000']);
  cart().loadFromTicket(ticket([{ ...soup, lineGrossCents: 900 }]));
  expect(lines()).toEqual(['2 soup 900']);
});

test.each([
  [500, '2 soup 900'],
  [600, '2 soup 1000'],
])('what costs %i in the menu and 500 on a ticket, as for a business customer: %s', (listCents, expected) => {
  useMenuStore.setState({ categories: [{ id: 'c', name: 'c', products: [product('soup', listCents)] }] });
  offer(promotion());
  cart().loadFromTicket(ticket([soup]));
  useMenuStore.getState().reset();
  expect(lines()).toEqual([expected]);
});

test('what was free is free by its promotion, not by its price', () => {
  const free = { id: 'free', discountType: 'FREE_ITEM', discountValue: 1, minOrderCents: 1000, scope: 'PRODUCT' };
  offer(promotion({ ...free, productIds: ['cola'] }));
  const cola = {
    ...soup,
    productId: 'cola',
    quantity: 1,
    unitBasePriceCents: 400,
    lineGrossCents: 0,
    promotionId: 'free',
    optionsText: 'Gross, Gratis (Aktion Apéro)',
  };
  cart().loadFromTicket(ticket([soup, cola]));
  expect(lines()).toEqual(['2 soup 1000', '1 cola 0']);
  expect(cart().items[1]?.freeItemPromo).toMatchObject({ promotionId: 'free' });
  cart().removeItem(0);
  expect(lines()).toEqual(['1 cola 400']);
  expect(cart().items[0]).toMatchObject({ promotionId: undefined, optionsText: 'Gross' });

  // Others have paid for the rest of the bill.
  cart().loadFromTicket(ticket([cola]));
  expect(lines()).toEqual(['1 cola 0']);
});

test('what a line says about its discount goes with the discount', () => {
  const reduced = { ...soup, lineGrossCents: 900, optionsText: 'scharf, Rabatt -10%' };
  cart().loadFromTicket(ticket([reduced]));
  expect(cart().items[0]?.optionsText).toBe('scharf, Rabatt -10%');
  cart().setItemDiscount(0, null);
  expect([lines(), cart().items[0]?.optionsText]).toEqual([['2 soup 1000'], 'scharf']);
  // A discount that the booking writes down again must not stand there twice.
  cart().loadFromTicket(ticket([{ ...reduced, itemDiscount: { type: 'PERCENTAGE', value: 10 } }]));
  expect([lines(), cart().items[0]?.optionsText]).toEqual([['2 soup 900'], 'scharf']);
});

test('used goods are taxed on their margin also from a ticket', () => {
  const mill = { ...soup, quantity: 1, unitBasePriceCents: 8500, lineGrossCents: 8500, taxRatePercent: 8.1 };
  cart().loadFromTicket(ticket([{ ...mill, marginSchemeApplied: true, lineTaxCents: 337 }]));
  expect([cart().items[0]?.product.marginScheme, cart().getTaxCents()]).toEqual([true, 337]);

  // One of two is paid apart.
  const two = { ...mill, quantity: 2, lineGrossCents: 17000, marginSchemeApplied: true, lineTaxCents: 674 };
  cart().loadFromTicket(ticket([two, soup]), [{ index: 0, qty: 1, itemId: null, quantityBefore: 2 }]);
  expect([lines(), cart().getTaxCents()]).toEqual([['1 soup 8500'], 337]);

  // Two of three, to the Rappen: the tax on all three is rounded.
  const menuProduct = { id: 'soup', name: 'soup', basePriceCents: 8500, purchaseCostCents: 4000 };
  useMenuStore.setState({ categories: [{ id: 'c', name: 'c', products: [menuProduct] }] });
  const three = { ...two, quantity: 3, lineGrossCents: 25500, lineTaxCents: 1012 };
  cart().loadFromTicket(ticket([three, soup]), [{ index: 0, qty: 2, itemId: null, quantityBefore: 3 }]);
  expect([lines(), cart().getTaxCents()]).toEqual([['2 soup 17000'], 674]);
  useMenuStore.getState().reset();
});

const reduced = { rate: 2.6 } as TaxRate;
test.each<[string, Partial<MenuProduct>, number]>([
  ['food', { taxRate: reduced }, 25],
  ['alcohol', { taxRate: reduced, isAlcoholic: true }, 75],
  ['food that the menu no longer has', { id: 'other' }, 75],
])('%s from a table is taxed as what guests take along once they do so', (_, fields, expectedCents) => {
  const menuProduct = { id: 'soup', name: 'soup', basePriceCents: 500, ...fields };
  useMenuStore.setState({ categories: [{ id: 'c', name: 'c', products: [menuProduct] }] });
  cart().loadFromTicket(ticket([{ ...soup, taxRatePercent: 8.1 }], { fulfillmentType: 'DINE_IN' }));
  expect(cart().getTaxCents()).toBe(75);
  cart().setFulfillmentType('PICKUP');
  expect(cart().getTaxCents()).toBe(expectedCents);
  useMenuStore.getState().reset();
});

test('an order without number is locked at what the service says', () => {
  const payable = { pricingVersion: 1, totalCents: 1002, payableCents: 1002 };
  const order = ticket([soup], { ticketNumber: null, totalCents: 1002, payable });
  cart().loadFromTicket(order);
  expect([cart().getSettleTotalCents(), cart().getLoadedOrderSummary()?.payableCents]).toEqual([1000, 1002]);

  cart().applyLoadedOrderRefresh({ ...order, id: 'other', payable: { ...payable, payableCents: 500 } });
  expect(cart().getSettleTotalCents()).toBe(1000);
  cart().applyLoadedOrderRefresh({ ...order, payable: { ...payable, payableCents: 500 } });
  expect([cart().getSettleTotalCents(), cart().getSettleBlockReason()]).toEqual([500, 'partially_paid']);
  cart().applyLoadedOrderRefresh({ ...order, totalCents: 1100, payable: null });
  expect([cart().getSettleTotalCents(), cart().getLoadedOrderSummary()]).toEqual([1100, null]);
});

test('the sale’s data come from the ticket', () => {
  cart().loadFromTicket(
    ticket([soup], { fulfillmentType: 'DELIVERY', customerPhone: '044', reservationId: 'r', note: 'klingeln' }),
  );
  expect(cart()).toMatchObject({
    fulfillmentType: 'DELIVERY',
    phoneCustomer: { name: '044', phone: '044' },
    loadedReservationId: 'r',
    note: 'klingeln',
    loadedTicketNumber: '12',
  });
});

test('a stored discount comes back, unless it was a voucher', () => {
  const discounted = ticket([soup], { discountCents: 200, totalCents: 800 });
  cart().loadFromTicket(discounted);
  expect([cart().getTotalCents(), cart().discount?.fromTicket]).toEqual([800, true]);
  cart().setVoucherCode('GS-1');
  cart().loadFromTicket(discounted);
  expect([cart().getTotalCents(), alerts()]).toEqual([1000, ['Gutschein']]);
});

test('a ticket comes before the lines that are in the cart', () => {
  add(product('coffee', 450));
  expect(cart().mergeFromTicket(ticket([soup], { tableNumber: '5' }))).toBe('merged');
  expect(lines()).toEqual(['2 soup 1000', '1 coffee 450']);
  expect(cart()).toMatchObject({ fulfillmentType: 'DINE_IN', tableNumber: '5', loadedTicketId: 't1' });
});

const discounted = ticket([soup], { discountCents: 200, totalCents: 800 });
const online = ticket([soup], { ticketNumber: null });
test.each<[string, () => void, OrderRecord, string | undefined, string]>([
  ['a second ticket', () => cart().loadFromTicket(ticket([soup])), ticket([soup]), 'blocked', 'Bon nicht dazugeladen'],
  ['a split part', () => useCartStore.setState(onPart), ticket([soup]), 'blocked', 'Bon nicht dazugeladen'],
  ['a second discount', () => cart().setVoucherCode('GS-1'), discounted, 'blocked', 'Bon nicht dazugeladen'],
  ['an online order', () => {}, online, undefined, 'Online-Auftrag'],
  ['into an online order', () => cart().loadFromTicket(online), ticket([soup]), undefined, 'Online-Auftrag'],
])('%s is not merged', (_, prepare, merged, answer, title) => {
  add(product('coffee', 450));
  prepare();
  const { items } = cart();
  expect(cart().mergeFromTicket(merged)).toBe(answer);
  expect([cart().items, alerts()]).toEqual([items, [title]]);
});

test('a ticket on which nobody has ordered yet makes room for another, where its guests keep their deposit', () => {
  cart().loadFromTicket(ticket([], { customerName: 'Huber', reservationId: 'r1' }));
  expect(cart().mergeFromTicket(ticket([soup], { id: 't2', tableNumber: '5' }))).toBe('merged');
  expect(cart()).toMatchObject({ loadedTicketId: 't2', loadedReservationId: 'r1', customer: null, tableNumber: '5' });
  expect([lines(), alerts()]).toEqual([['2 soup 1000'], []]);
});

test('a discount whose goods have left the ticket keeps no promotion away from others', () => {
  offer(promotion());
  cart().loadFromTicket(discounted);
  add(product('coffee', 450));
  expect(lines()).toEqual(['2 soup 1000', '1 coffee 450']);
  cart().removeItem(0);
  expect(lines()).toEqual(['1 coffee 405']);
});

test('into an empty cart anything can be loaded', () => {
  expect(cart().mergeFromTicket(discounted)).toBe('merged');
  expect(cart().getTotalCents()).toBe(800);
  startCart();
  expect(cart().mergeFromTicket(online)).toBeUndefined();
  expect([cart().loadedTicketId, alerts()]).toEqual(['t1', []]);
});

test('a line is linked to the appointment that it pays', () => {
  add(product('manual-1', 9000, { name: 'Termin A-17' }), { fromCatalogue: false });
  expect(cart().tagAppointmentLine({ id: 'a', number: 'A-18' })).toBe(false);
  expect(cart().tagAppointmentLine({ id: ' ', number: 'A-17' })).toBe(false);
  expect(cart().tagAppointmentLine({ id: ' a ', number: 'A-17' }, 'manual-1')).toBe(true);
  const { items } = cart();
  expect(items[0]?.appointmentRef).toEqual({ id: 'a', number: 'A-17' });
  expect(cart().tagAppointmentLine({ id: 'a', number: 'A-17' })).toBe(true);
  expect(cart().items).toBe(items);
});

test('a ticket takes the place of a sale, of which nothing stays', () => {
  add(product('coffee', 450));
  cart().setTipCents(200);
  cart().setAgeConfirmed(18);
  cart().setBusinessCustomer({ id: 'hotel', companyName: 'Hotel', customerDiscountPct: 10 });
  const changes: string[][] = [];
  const stop = useCartStore.subscribe(() => changes.push(lines()));
  expect(cart().loadFromTicket(ticket([soup]))).toBe(true);
  stop();
  expect(changes).toEqual([['2 soup 1000']]);
  expect(cart()).toMatchObject({ tipCents: 0, ageConfirmed: 0, businessCustomer: null, discount: null });
});

test.each(['loadFromTicket', 'mergeFromTicket'] as const)(
  'a guest who left gives no tip for the next table (%s)',
  (load) => {
    add(product('coffee', 450));
    cart().setTipCents(200);
    cart().removeItem(0);
    cart()[load](ticket([soup]));
    expect(cart().getGrandTotalCents()).toBe(1000);
  },
);

test('money stays with the sale for which it was taken, or waits for its ticket', () => {
  const legs = [{ paymentTypeId: 'cash', paymentTypeName: 'Bar', isCash: true, amountCents: 500 }];
  cart().setPaidSplitLegs(legs);
  expect(cart().loadFromTicket(ticket([soup]))).toBe(true);
  expect(cart().paidSplitLegs).toEqual(legs);
  expect(cart().loadFromTicket(ticket([soup], { id: 't2' }))).toBe(false);
  expect([cart().loadedTicketId, alerts().length]).toEqual(['t1', 1]);
});

test('the part that a guest pays apart gets no promotion and stays as it is', () => {
  offer(promotion());
  const wine: OrderLine = { ...soup, id: 'l2', productId: 'wine', quantity: 3, lineGrossCents: 1000 };
  const part = [{ index: 1, qty: 3, itemId: 'l2', quantityBefore: 3 }];
  add(product('coffee', 450));
  expect(cart().loadFromTicket(ticket([soup, wine]), part)).toBe(true);
  const parts = ['2 wine 666', '1 wine 334'];
  expect([lines(), cart().splitOriginalTicketId, cart().loadedTicketId]).toEqual([parts, 't1', null]);
  cart().removeItem(0);
  cart().updateQuantity(1, 2);
  cart().replaceItem(0, product('tea', 100));
  cart().setItemDiscount(0, null);
  expect([lines(), alerts().length]).toEqual([parts, 4]);
  add(product('wine', 334));
  expect(lines()).toEqual([...parts, '1 wine 334']);
  cart().removeItem(2);
  expect(lines()).toEqual(parts);
});
