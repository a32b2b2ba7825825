import { expect, vi } from 'vitest';
import { sampleSale } from '../../../demo/sampleSale.ts';
import type { Shop } from '../../../demo/shop.ts';
import { alert, done, press, signIn, until } from '../../../fixtures/checkout.ts';
import { setShop } from '../../../fixtures/paper.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { doStorno, openVoid, useVoidStore } from './doStorno.ts';
import { answerStornoCustomer, showsStornoCustomer } from './stornoCustomer.ts';

/** Somebody bought bread on account and has not paid. */
async function sellOnAccount(shop: Shop): Promise<OrderRecord> {
  useNoticeStore.setState({ alerts: [] });
  await signIn(shop);
  const businessCustomerId = shop.businessCustomers[0]?.id;
  const sale = { ...sampleSale(shop, { ruchbrot: 1 }), payments: [], invoicePayment: true, businessCustomerId };
  return (await api.post<OrderRecord>('/pos/orders', sale)).data;
}

test('a receipt that was cancelled although the service reported a fault still gets its paper', async ({ service }) => {
  const { shop } = service;
  setShop('de');
  openVoid(await sellOnAccount(shop));
  useVoidStore.setState({ reason: 'Falsch' });
  const { put } = api;
  vi.spyOn(api, 'put').mockImplementationOnce(async (...request) => {
    await put(...request);
    return put('/pos/nowhere');
  });
  await doStorno();
  expect([alert()?.title, shop.orders.at(-1)?.status]).toEqual(['Fehler', 'CANCELLED']);
  press('OK');
  await doStorno();
  expect(done()).toBe('Bestellung storniert');
  await until(() => expect(shop.receiptArchive).toMatchObject([{ receiptType: 'STORNO', receiptNumber: 'ST-201' }]));
});

test('a shop asks who brings the goods back, and a form that goes with its screen has agreed to nothing', async ({
  service: { shop },
}) => {
  setShop('de', { businessMode: 'retail' });
  openVoid(await sellOnAccount(shop));
  useVoidStore.setState({ reason: 'Falsch' });
  const leave = showsStornoCustomer();
  const left = doStorno();
  leave();
  await left;
  expect([shop.stornos, useVoidStore.getState().busy]).toEqual([[], false]);

  showsStornoCustomer();
  const cancelled = doStorno();
  answerStornoCustomer({ cancelled: false, customer: { phone: '044 123 45 67' } });
  await cancelled;
  expect(shop.stornos).toMatchObject([{ reason: 'Falsch', content: { customer: { phone: '044 123 45 67' } } }]);
  setShop('de');
});
