import { afterEach, beforeEach, expect, vi } from 'vitest';
import { cart, lines, product, startCart, toasts } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { handleCustomerScan, handleScan } from './scannedEntry.ts';

const BREAD = '7610000000017';

beforeEach(() => {
  startCart();
  openSelling();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  useMenuStore.getState().reset();
  useRegisterStatusStore.getState().reset();
  useAuthStore.setState({ isLocking: false });
});

test('a code is found in the menu, or asked for once', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const [category] = shop.menu;
  const added = category?.products.find(
    ({ variants, addons, optionGroups }) => ![variants, addons, optionGroups].flat().length,
  );
  if (!category || !added) throw new Error('no plain product');
  added.ean = BREAD;
  useMenuStore.setState({ categories: [{ ...category, products: [] } as never] });

  await handleScan(BREAD);
  await handleScan(BREAD);
  await handleScan('4711');
  expect(lines()).toEqual([`2 ${added.id} ${2 * added.basePriceCents}`]);
  expect(toasts()).toEqual([`✓ ${added.name}`, 'Kein Produkt für EAN: 4711']);
  expect(shop.requests.filter(({ url }) => url.includes(BREAD))).toHaveLength(1);
});

test('a variant that only the service knows goes into the cart as it is', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const tea = shop.menu.flatMap(({ products }) => products).find(({ variants }) => variants.length > 1);
  const variant = tea?.variants[1];
  if (!variant) throw new Error('no variants');
  variant.ean = BREAD;
  await handleScan(BREAD);
  expect(cart().items[0]?.variant?.id).toBe(variant.id);
});

test.for<[string, () => void]>([
  ['while the cart is being paid', () => useSellingStore.setState({ checkout: 'paying' })],
  ['on the next sale', () => cart().clearCart()],
  ['while the register locks', () => useAuthStore.setState({ isLocking: true })],
  ['after the day close', () => useRegisterStatusStore.getState().applyDayClosed(null)],
])('an answer that comes %s changes nothing', async ([, moveOn], { service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const [customer] = shop.loyalCustomers;
  const sold = shop.menu[0]?.products[0];
  if (!customer || !sold) throw new Error('nobody');
  sold.ean = BREAD;
  cart().addItem(product('tee', 300));
  const scans = Promise.all([handleScan(BREAD), handleCustomerScan(customer.number)]);
  moveOn();
  const before = [lines(), cart().stampEmail];
  await scans;
  expect([lines(), cart().stampEmail]).toEqual(before);
  expect(toasts().toSorted()).toEqual([`Kein Produkt für EAN: ${BREAD}`, `Kunde #${customer.number} nicht gefunden`]);
});

test('a scanned product leaves no code behind the address in the field that has the focus', async () => {
  useMenuStore.setState({ categories: [{ id: 'c', name: 'Brot', products: [product('brot', 420, { ean: BREAD })] }] });
  cart().setStampEmail(`anna@example.ch${BREAD}`);
  await handleScan(BREAD);
  expect([cart().stampEmail, lines()]).toEqual(['anna@example.ch', ['1 brot 420']]);
});

test('a customer code names who collects the stamp', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const [customer] = shop.loyalCustomers;
  await handleCustomerScan(customer?.number ?? '');
  expect([cart().stampEmail, toasts()]).toEqual([customer?.email, [`✓ ${customer?.name}`]]);
  await handleCustomerScan('999999');
  expect(toasts()).toEqual(['Kunde #999999 nicht gefunden']);
});
