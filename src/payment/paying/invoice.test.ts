import { beforeEach, expect, vi } from 'vitest';
import { cart } from '../../../fixtures/cart.ts';
import { alert, checkout, onSuccess, payment, press, startPayments } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { handleInvoicePay } from './invoice.ts';

beforeEach(startPayments);

test('a business customer buys on an invoice, once the cashier has confirmed it', async ({ service: { shop } }) => {
  await checkout(shop);
  const [customer] = shop.businessCustomers;
  cart().setBusinessCustomer(customer ?? null);
  cart().setVoucherCode('SOMMER');
  handleInvoicePay();
  expect(alert()?.text).toContain('nicht mit Gutscheinen kombinierbar');
  press('OK');

  cart().setVoucherCode(null);
  handleInvoicePay();
  expect(alert()?.text).toContain(customer?.companyName);
  press('Bestätigen');
  await vi.waitFor(() => expect(onSuccess).toHaveBeenCalled());
  expect(shop.orders.at(-1)).toMatchObject({ paymentMethod: 'invoice', payments: [] });
});

test('a refused invoice says in words what is missing', async ({ service: { shop } }) => {
  await checkout(shop);
  cart().setBusinessCustomer({ id: 'unknown', companyName: 'Niemand AG' });
  handleInvoicePay();
  press('Bestätigen');
  await vi.waitFor(() => expect(payment().errorText).toMatch(/^Auf Rechnung ist nur mit einem Firmenkunden/));
  expect([cart().items.length, payment().paying]).toEqual([1, false]);
});
