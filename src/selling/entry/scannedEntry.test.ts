import { afterEach, beforeEach, expect, vi } from 'vitest';
import { cart, lines, onTicket, product, startCart, toasts } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { handleMeasuredQtyConfirm } from './productSelection.ts';
import { handleCustomerScan, handleScan, refuseScan } from './scannedEntry.ts';

const BREAD = '7610000000017';

beforeEach(() => {
  startCart();
  openSelling();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  useMenuStore.getState().reset();
  useRegisterStatusStore.setState(useRegisterStatusStore.getInitialState());
  useAuthStore.setState({ isLocking: false });
});

test('a code is found in the menu, or asked for once', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const [category] = shop.menu;
  const added = category?.products.find(
    ({ variants, addons, groupIds }) => ![variants, addons, groupIds].flat().length,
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
  ['once the cart is at another ticket', () => useCartStore.setState(onTicket)],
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

test('a product that comes late takes the place of no other one that is being entered', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const sold = shop.menu[0]?.products[0];
  if (!sold) throw new Error('nothing to sell');
  sold.ean = BREAD;
  sold.openPrice = true;
  const scan = handleScan(BREAD);
  const openPriceTarget = { product: product('diverses', 0, { openPrice: true }) };
  useSellingStore.setState({ openPriceTarget });
  await scan;
  expect([useSellingStore.getState().openPriceTarget, toasts()]).toEqual([
    openPriceTarget,
    [`Kein Produkt für EAN: ${BREAD}`],
  ]);
});

test('goods that are scanned where none are taken are named until they are scanned again', async () => {
  const products = ['brot', 'wurst'].map((id, at) => product(id, 420, { ean: `444${at}` }));
  useMenuStore.setState({ categories: [{ id: 'c', name: 'Theke', products }] });
  for (const code of ['4440', '4441', 'GS-AB234440']) refuseScan(code);
  await handleScan('4440');
  expect(lines()).toEqual(['1 brot 420']);
  expect(toasts().toSorted()).toEqual([
    'Kein Produkt für EAN: GS-AB234440',
    expect.stringMatching(/^wurst wurde nicht erfasst/),
    '✓ brot',
  ]);
});

test('what is scanned over the scale dialog of another product waits for it', async () => {
  const [cheese, ham] = [
    product('käse', 3900, { unit: 'kg', ean: '1111' }),
    product('schinken', 5200, { unit: 'kg', ean: '2222' }),
  ];
  const products = [cheese, ham, product('brot', 420, { ean: BREAD })];
  useMenuStore.setState({ categories: [{ id: 'c', name: 'Theke', products }] });
  for (const code of ['1111', '2222', BREAD]) await handleScan(code);
  expect([useSellingStore.getState().measuredTarget?.product, lines()]).toEqual([cheese, ['1 brot 420']]);
  handleMeasuredQtyConfirm(0.5);
  expect(useSellingStore.getState().measuredTarget?.product).toBe(ham);
});

test('a customer code names who collects the stamp', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const [customer] = shop.loyalCustomers;
  await handleCustomerScan(customer?.number ?? '');
  expect([cart().stampEmail, toasts()]).toEqual([customer?.email, [`✓ ${customer?.name}`]]);
  await handleCustomerScan('999999');
  expect(toasts()).toEqual(['Kunde #999999 nicht gefunden']);
});
