import { expect } from 'vitest';
import { signIn, startPayments } from '../../fixtures/checkout.ts';
import { test } from '../../fixtures/shop.ts';
import { api } from '../../src/service/api.ts';
import { sampleSale } from '../sampleSale.ts';
import { isScheduled } from './onSale.ts';

const schedule = {
  rules: [{ day: 1, from: '06:30', to: '11:00' }, { day: 3 }, { day: 6, from: '22:00', to: '02:00' }],
};

test.for([
  ['2027-01-04T06:29', false],
  ['2027-01-04T06:30', true],
  ['2027-01-04T11:00', false],
  ['2027-01-05T08:00', false],
  ['2027-01-06T23:59', true],
  ['2027-01-09T21:59', false],
  ['2027-01-09T23:00', true],
  ['2027-01-10T01:59', true],
  ['2027-01-10T02:00', false],
  ['2027-01-09T01:00', false],
] as const)('at %s the product is on the menu: %s', ([time, isOn]) =>
  expect(isScheduled(schedule, Date.parse(`${time}+01:00`))).toBe(isOn),
);

test('goods that were in the cart are sold at the price from before, also when they left the menu', async ({
  service: { shop },
}) => {
  startPayments();
  await signIn(shop);
  shop.sessions.token = 'sandra';
  const book = async (goods: ReturnType<typeof sampleSale>) => (await api.post('/pos/orders', goods)).status;
  const inCart = () => sampleSale(shop, { espresso: 1, weggli: 2 });
  const earlier = inCart();
  const change = { name: 'Espresso', categoryId: 'heissgetraenke', taxRateId: 'tax-reduced' };
  for (const basePriceCents of [470, 490]) await api.put('/owner/products/espresso', { ...change, basePriceCents });
  await api.delete('/owner/categories/backwaren');
  expect(await book(earlier)).toBe(200);
  const madeUp = sampleSale(shop);
  Object.assign(madeUp.items?.[0] ?? {}, { unitBasePriceCents: 460 });
  await expect(book(madeUp)).rejects.toMatchObject({ response: { data: { error: 'price_mismatch' } } });
});
