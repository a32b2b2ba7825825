import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io } from 'socket.io-client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Reply, type ShopCalls, shopCalls, signedInCalls } from '../fixtures/shopCalls.ts';
import { orderArrives } from './arrivals.ts';
import { lineOf } from './goods/prices.ts';
import type { SaleBody } from './sales/sales.ts';
import { sampleSale } from './sampleSale.ts';
import { startDemoService } from './service.ts';
import type { Shop } from './shop.ts';
import { addsToTable, opensTable } from './staff/handheld.ts';

let service: Awaited<ReturnType<typeof startDemoService>>;
let shop: Shop;
let register: ShopCalls;
let soldBefore: number;

beforeEach(async () => {
  service = await startDemoService();
  shop = service.shop;
  soldBefore = shop.orders.length;
  register = await signedInCalls(service.url);
});
afterEach(() => service.close());

const book = (sale: SaleBody, key = 'k1') => register.post('/pos/orders', sale, { 'Idempotency-Key': key });
const sold = () => shop.orders.slice(soldBefore);
const said = ({ status, data }: Reply) => [status, data.error];

test('nobody gets in without a valid session', async () => {
  expect(said(await shopCalls(service.url).get('/pos/menu'))).toEqual([401, 'unauthorized']);
  const events = io(service.url, { transports: ['websocket'], auth: { token: 'made up' }, reconnection: false });
  await expect(
    new Promise((connected, failed) => events.on('connect', () => connected(0)).on('connect_error', failed)),
  ).rejects.toThrow('unauthorized');
});

test('a repeated booking gets the first answer, also while the first still runs', async () => {
  shop.failures.push({ kind: 'slow', path: 'POST /pos/orders', ms: 50, times: 1 });
  const [first, second] = await Promise.all([book(sampleSale(shop)), book(sampleSale(shop))]);
  const third = await book(sampleSale(shop));
  expect([second.data, third.data]).toEqual([first.data, first.data]);
  expect(sold()).toHaveLength(1);
});

test('a booking whose answer was lost is found again under its key', async () => {
  shop.failures.push({ kind: 'lost', path: 'POST /pos/orders', times: 1 });
  await expect(book(sampleSale(shop))).rejects.toThrow();
  expect(said(await book(sampleSale(shop)))).toEqual([200, undefined]);
  expect(sold()).toHaveLength(1);
});

test('a refusal is not kept, and a used key serves no other write', async () => {
  expect(said(await book({ ...sampleSale(shop), totalCents: 5 }))).toEqual([400, 'amounts_mismatch']);
  expect(said(await book(sampleSale(shop)))).toEqual([200, undefined]);
  const other = register.post('/pos/cash-book', { amountCents: 100 }, { 'Idempotency-Key': 'k1' });
  expect(said(await other)).toEqual([422, 'idempotency_key_reused']);
});

test('what guests run up on a card is archived with no old ticket', async () => {
  shop.features.customerCardTab = true;
  const guest = { cardUid: '04A17C5200E399', firstName: 'Nora', lastName: 'Frei' };
  const tab = (await register.post('/pos/customer-cards', guest)).data;
  const { items } = sampleSale(shop, { schale: 1 });
  const save = async (more: object) => (await register.post('/pos/orders/save-ticket', { items, ...more })).data.id;
  const ids = [await save({ customerCardTabId: tab.id }), await save({ tableNumber: '6' })];
  await register.post('/pos/tickets/expire', { olderThanMinutes: -1 });
  expect(ids.map((id) => shop.orders.find((order) => order.id === id)?.ticketStatus)).toEqual(['SAVED', undefined]);
});

test('a ticket is paid once; after that it is not found, whatever the key', async () => {
  const { items, payments, totalCents } = sampleSale(shop, { schale: 2 }, { fulfillmentType: 'DINE_IN' });
  const ticket = (await register.post('/pos/orders/save-ticket', { items, tableNumber: '6' })).data;
  expect(ticket).toMatchObject({ ticketStatus: 'SAVED', totalCents });
  const pay = () => register.post(`/pos/tickets/${ticket.ticketNumber}/pay`, { payments }, { 'Idempotency-Key': 'k2' });
  expect((await pay()).data).toMatchObject({ ticketStatus: 'PAID', paymentStatus: 'BEZAHLT' });
  expect(said(await pay())).toEqual([404, 'ticket_not_found']);
  expect((await register.get(`/pos/tickets/${ticket.ticketNumber}`)).data.payments).toHaveLength(1);
});

test.each<[string, SaleBody, string]>([
  ['VAT of another rate', { taxCents: 34 }, 'amounts_mismatch'],
  ['a total that is not rounded to 5 Rappen', { totalCents: 451 }, 'amounts_mismatch'],
  ['no payment', { payments: [] }, 'payments_required'],
  ['too little money', { payments: [{ paymentTypeId: 'pay-cash', amountCents: 400 }] }, 'payments_too_low'],
  [
    'an unknown payment type',
    { payments: [{ paymentTypeId: 'pay-cheque', amountCents: 450 }] },
    'payment_type_invalid',
  ],
  ['an invoice for nobody', { payments: [], invoicePayment: true }, 'business_customer_required'],
])('a sale with %s is refused', async (_name, change, error) => {
  expect(said(await book({ ...sampleSale(shop), ...change }))).toEqual([400, error]);
  expect(sold()).toEqual([]);
});

test('a price that the shop does not have is refused', async () => {
  const sale = sampleSale(shop);
  Object.assign(sale.items?.[0] ?? {}, { unitBasePriceCents: 400, lineSubtotalCents: 400 });
  expect(said(await book(sale))).toEqual([400, 'price_mismatch']);
});

test('an invoice keeps its tip, and a ticket may carry what any business customer has agreed to pay', async () => {
  const invoice = { businessCustomerId: 'firma-verein', invoicePayment: true, payments: [], tipCents: 200 };
  expect((await book({ ...sampleSale(shop), ...invoice })).data).toMatchObject({
    paymentStatus: 'OFFEN',
    tipCents: 200,
  });

  const order = (unitBasePriceCents: number) =>
    register.post('/pos/orders/save-ticket', {
      items: [{ ...lineOf(shop, 'buttergipfel'), unitBasePriceCents, lineSubtotalCents: unitBasePriceCents }],
    });
  expect([said(await order(145)), said(await order(146))]).toEqual([
    [200, undefined],
    [400, 'price_mismatch'],
  ]);
});

test('goods and ways of paying have names in the language asked for', async () => {
  const names = async (path: string) => (await register.get(path)).data.map(({ name }: { name: string }) => name);
  expect(await names('/pos/menu?lang=fr')).toContain('Boulangerie');
  expect(await names('/pos/payment-types?lang=fr')).toContain('Espèces');
  expect(await names('/pos/payment-types')).toContain('Bargeld');
});

test('after the day close only money that cannot be given back is still booked', async () => {
  Object.assign(shop.lock, { locked: true, lockReason: 'DAY_CLOSE' });
  expect(said(await book(sampleSale(shop)))).toEqual([423, 'register_locked']);
  const charged = { paymentTypeId: 'pay-card', amountCents: 450, terminalRef: 'tx-1' };
  expect((await book({ ...sampleSale(shop), payments: [charged] })).data.registerLockBooking).toEqual({
    lockReason: 'DAY_CLOSE',
  });
});

test('cash and receipts agree with what was sold', async () => {
  const before = (await register.get('/pos/cash-status')).data.currentCashCents;
  const numbers: string[] = [];
  for (const key of ['a', 'b', 'c']) {
    const sale = sampleSale(shop, { bergkaese: 1, buttergipfel: 3 }, { discountCents: 333 });
    numbers.push((await book(sale, key)).data.orderNumber);
  }
  expect(new Set(numbers).size).toBe(3);
  const cash = sold().reduce((total, { totalCents }) => total + totalCents, 0);
  expect((await register.get('/pos/cash-status')).data.currentCashCents).toBe(before + cash);
  expect(cash % 5).toBe(0);
});

test('a printer that was deleted does not come back with the next start', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'books-'));
  const start = () => startDemoService(0, { booksFile: join(folder, 'books.json') });
  const first = await start();
  first.shop.sessions.token = 'sandra';
  await shopCalls(first.url, 'token').delete('/pos/printers/printer-bar');
  await first.close();
  const next = await start();
  const { data } = await shopCalls(next.url, 'token').get('/pos/printers');
  expect(data.map(({ id }: { id: string }) => id)).toEqual(['printer-theke', 'printer-kueche']);
  await next.close();
  await rm(folder, { recursive: true });
});

test('every picture that the menu names is there', async () => {
  const menu: typeof shop.menu = (await register.get('/pos/menu')).data;
  const named = menu.flatMap(({ imageUrl, products }) => [imageUrl, ...products.map((product) => product.imageUrl)]);
  for (const address of new Set(named.filter((each) => each !== undefined)))
    expect((await register.get(address)).data, address).toContain('<svg');
});

test('the card of an online order is charged when the first register accepts it', async () => {
  const { id, totalCents } = orderArrives(shop);
  const accept = (estimatedMinutes: number) =>
    register.put(`/owner/orders/${id}/status`, { status: 'ACCEPTED', estimatedMinutes });
  expect((await register.get(`/pos/orders/${id}`)).data).toMatchObject({ payments: [], payable: { payableCents: 0 } });
  const first = await accept(20);
  expect(first.data).toMatchObject({ paymentState: 'CAPTURED', payments: [{ amountCents: totalCents }] });
  expect((await accept(45)).data).toEqual(first.data);
});

test('the kitchen sees what a handheld orders, and holds back the later courses until they are called for', async () => {
  const served = opensTable(shop, [
    ['tagessuppe', 2, 1],
    ['aelplermagronen', 1, 2],
    ['espresso', 2, 3],
  ]);
  addsToTable(shop, [['tagessuppe', 1, 1]]);
  const path = `/owner/kds/orders/${served?.id}/course/3/fire`;
  expect((await register.post(path)).data).toEqual({ firedCourses: [3], heldCourses: [2] });
  const { heldQuantity, rows } = (await register.get('/owner/kds/summary')).data;
  expect(heldQuantity).toBe(1);
  expect(rows).toContainEqual({ productName: 'Tagessuppe', variant: null, total: 4, details: [] });
  const { data: listed } = await register.get('/owner/orders/kds');
  expect(listed.at(-1)).toMatchObject({ source: 'POS_TICKET', heldCourses: [2] });
  const { data: inFrench } = await register.get(`/pos/orders/${served?.id}?lang=fr`);
  expect(inFrench.items[0].productName).toBe('Soupe du jour');
});
