/*
 * Starts the demo service anew for each test and watches one stock through the register's own
 * calls. `changeTrade` runs once beforehand, which gives a location with a warehouse; the second
 * test calls it again and gets one without. Reservations are made directly on `shop`, and the
 * register's answers must show them all the same.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type ShopCalls, signedInCalls } from '../../fixtures/shopCalls.ts';
import { changeTrade } from '../changeTrade.ts';
import { sampleSale } from '../sampleSale.ts';
import { startDemoService } from '../service.ts';
import type { Shop } from '../shop.ts';
import { endReservation, reserveStock } from './stock.ts';

let service: Awaited<ReturnType<typeof startDemoService>>;
let shop: Shop;
let register: ShopCalls;

beforeEach(async () => {
  service = await startDemoService();
  shop = service.shop;
  changeTrade(shop);
  register = await signedInCalls(service.url);
});
afterEach(() => service.close());

/**
 * Reads over HTTP, so the numbers are those a register would get.
 */
const creoles = async () => {
  const { data } = await register.get('/pos/wms/stock?search=creolen');
  const { quantity, reservedQuantity } = data.items[0];
  return [quantity, reservedQuantity];
};

test('sales, refunds, reservations and returns move the one stock, and its movements add up to it', async () => {
  // The first stock's moves leave 12 - 3 - 1 = 8.
  expect(await creoles()).toEqual([8, 0]);
  const { data: order } = await register.post('/pos/orders', sampleSale(shop, { creolen: 3 }));
  expect(await creoles()).toEqual([5, 0]);
  const items = [{ itemId: order.items[0].id, quantity: 1 }];
  await register.post(`/pos/orders/${order.id}/refund`, { items, reason: 'Zu gross', refundMethod: 'cash' });
  expect(await creoles()).toEqual([6, 0]);

  reserveStock(shop, { productId: 'creolen', quantity: 2 });
  expect(await creoles()).toEqual([6, 2]);
  // Fetching takes one from both numbers, 6 to 5 and 2 to 1; releasing takes only the reservation,
  // 1 to 0.
  endReservation(shop, { productId: 'creolen', quantity: 1 }, { isFetched: true });
  endReservation(shop, { productId: 'creolen', quantity: 1 }, { isFetched: false });
  expect(await creoles()).toEqual([5, 0]);

  await register.post('/pos/wms/supplier-returns', {
    reason: 'defect',
    items: [{ productId: 'creolen', quantity: 4 }],
    supplierId: 'etui',
  });
  expect(await creoles()).toEqual([1, 0]);
  const { data } = await register.get('/pos/wms/movements?productId=creolen');
  // All movements since the first: 12 - 3 - 1 - 3 + 1 - 1 - 4 = 1, the quantity left. Reservations
  // add 0.
  expect(data.totals.netQty).toBe(1);
});

test('a location without a warehouse has no stock to show and sends nothing back', async () => {
  changeTrade(shop);
  expect((await register.get('/pos/wms/stock')).data).toEqual({ items: [] });
  const refused = await register.post('/pos/wms/supplier-returns', { items: [] });
  expect(refused.data.error).toBe('no_warehouse');
});
