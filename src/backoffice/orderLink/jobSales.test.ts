import { beforeEach, describe, expect, vi } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { sampleSale } from '../../../demo/sampleSale.ts';
import type { Shop } from '../../../demo/shop.ts';
import { cart, startCart, toasts } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { api } from '../../service/api.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { soldAt } from '../../service/orders/soldAt.ts';
import type { SpecialOrder } from '../specialOrders/specialOrder.ts';
import { chargeInCart, type JobCharge, jobCharges } from './jobCharges.ts';
import { followJobSales } from './jobSales.ts';
import { paidCharges } from './paidCharges.ts';

const necklace = { jobId: 'special-208', number: 'SB-208' };

/** It lies in the cart. */
async function charge(
  cents: number,
  what: Partial<JobCharge> = {},
): Promise<{ productId: string; productName: string }> {
  await new Promise((resolve) => setTimeout(resolve, 2)); // each line has a time of its own in its id
  const own = { ...necklace, pays: 'deposit' as const, ...what };
  const name = `Anzahlung ${own.number}`;
  if (!chargeInCart({ ...own, name }, cents)) throw new Error('The cart takes nothing.');
  return { productId: jobCharges.current().at(-1)?.productId ?? '', productName: name };
}

type Sold = { productId?: string | null; productName: string };

/** Somebody pays this at a till; another one has heard of it. */
async function sell(shop: Shop, ...deposits: (Sold & { cents: number })[]): Promise<string> {
  const items = deposits.map(({ cents, ...line }) => ({
    ...line,
    quantity: 1,
    unitBasePriceCents: cents,
    lineSubtotalCents: cents,
    taxRatePercent: 8.1,
  }));
  const totalCents = deposits.reduce((total, { cents }) => total + cents, 0);
  const sale = sampleSale(shop);
  const taxCents = Math.round((totalCents * 8.1) / 108.1);
  const payments = sale.payments?.map((payment) => ({ ...payment, amountCents: totalCents }));
  const body = deposits.length ? { ...sale, items, payments, totalCents, subtotalCents: totalCents, taxCents } : sale;
  const { data } = await api.post<{ id: string }>('/pos/orders', body);
  await useOrdersStore.getState().fetchPosOrders();
  await followJobSales();
  return data.id;
}

const credited = ({ specialOrders }: Shop) =>
  specialOrders.find(({ id }) => id === necklace.jobId)?.deposits.map(({ cents }) => cents);

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  startPayments();
  startCart();
  useOrdersStore.setState(useOrdersStore.getInitialState());
});

describe('a deposit', () => {
  test('counts once its sale is booked, whoever was served before', async ({ service: { shop } }) => {
    await signIn(shop);
    const line = await charge(30000);
    expect(cart().items).toHaveLength(1);
    await sell(shop);
    await sell(shop);
    expect(credited(shop)).toEqual([]);
    await sell(shop, { ...line, cents: 25000 }); // the price was changed in the cart
    await sell(shop);
    expect(credited(shop)).toEqual([25000]);
    expect(toasts()).toEqual(['Anzahlung CHF 250.00 verbucht — Restbetrag aktualisiert.']);
    expect(await jobCharges.read()).toEqual([]);
  });

  test('is known by its name where the service keeps no product, the oldest first', async ({ service: { shop } }) => {
    await signIn(shop);
    const parked = await charge(10000);
    const paid = await charge(20000);
    await sell(shop, { productName: paid.productName, cents: 20000 });
    await followJobSales();
    expect(credited(shop)).toEqual([20000]);
    await sell(shop, { productName: parked.productName, cents: 10000 });
    expect(credited(shop)).toEqual([20000, 10000]);
  });

  test('is not paid by a bill that guests have paid apart, and that holds nothing any more', async ({
    service: { shop },
  }) => {
    await signIn(shop);
    await charge(30000);
    const [line] = sampleSale(shop).items ?? [];
    const { data: ticket } = await api.post<{ id: string }>('/pos/orders/save-ticket', { items: [line] });
    const paidItems = [{ index: 0, qty: line?.quantity }];
    await api.put(`/pos/orders/${ticket.id}/split-update`, { paidItems });
    expect(shop.orders.at(-1)).toMatchObject({ items: [], ticketStatus: 'PAID' });
    await useOrdersStore.getState().fetchPosOrders();
    await followJobSales();
    expect(credited(shop)).toEqual([]);
    expect(await jobCharges.read()).toHaveLength(1);
  });

  test('that is given back counts no more', async ({ service: { shop } }) => {
    await signIn(shop);
    const sale = await sell(shop, { ...(await charge(30000)), cents: 30000 });
    const listed = async () => {
      const { data } = await api.get<{ specialOrders: SpecialOrder[] }>('/pos/special-orders?search=SB-208');
      return data.specialOrders.map(({ depositCents }) => depositCents);
    };
    expect(await listed()).toEqual([30000]);
    const items = shop.orders.find(({ id }) => id === sale)?.items.map(({ id: itemId }) => ({ itemId, quantity: 1 }));
    await api.post(`/pos/orders/${sale}/refund`, { items, refundMethod: 'cash', reason: 'Rücktritt' });
    expect(await listed()).toEqual([0]);
  });

  test('that cannot be credited is told, and not tried again', async ({ service: { shop } }) => {
    await signIn(shop);
    const line = await charge(30000);
    fail(shop, { kind: 'refuse', path: '/deposit', status: 403, times: 1 });
    await sell(shop, { ...line, cents: 30000 });
    expect(alert()?.text).toMatch(/bitte manuell prüfen \(SB-208\)$/);
    expect(await jobCharges.read()).toHaveLength(1); // should the register die now, the next run goes on
    await sell(shop);
    press('OK');
    await until(async () => expect(await jobCharges.read()).toEqual([]));
    await sell(shop);
    expect(credited(shop)).toEqual([]);
  });
});

describe('which sale has paid it', () => {
  const at = '2026-12-31T10:00:00Z';
  const time = Date.parse(at);
  test.for([
    ['a sale', { createdAt: at }, time],
    ['a ticket, by its payment', { createdAt: at, ticketPaidAt: '2026-12-31T11:00:00Z' }, time + 3_600_000],
    ['no parked ticket', { createdAt: at, ticketStatus: 'SAVED' }, 0],
    ['no cancelled one', { createdAt: at, status: 'CANCELLED' }, 0],
    ['none that waits for the network', {}, 0],
  ] as const)('%s', ([, order, expected]) => expect(soldAt({ id: 'sale', ...order })).toBe(expected));

  const note = (productId: string, at: number) =>
    ({ ...necklace, locationId: '', pays: 'deposit', name: 'Anzahlung SB-208', notIn: [], productId, at }) as JobCharge;

  test('with one from another register on the same ticket, both ask for the same', () => {
    const lines = [
      { productId: 'a', productName: 'Anzahlung SB-208', lineGrossCents: 300 },
      { productId: 'b', productName: 'Anzahlung SB-208', lineGrossCents: 200 },
      { productId: 'tea', productName: 'Tee', lineGrossCents: 5 },
    ];
    const here = paidCharges([note('a', 1)], lines);
    const there = paidCharges([note('b', 2)], lines);
    expect([here.cents, there.cents]).toEqual([500, 500]);
    expect(here.paid.map(({ productId }) => productId)).toEqual(['a']);
  });
});

describe('once its sale is booked', () => {
  const jobs = ({ repairs, specialOrders }: Shop) => [...repairs, ...specialOrders];
  const saleOf = (shop: Shop, wanted: string) => jobs(shop).find(({ id }) => id === wanted)?.orderId;

  test('each of two jobs in it is linked to it, an hour later too; one under warranty waits for its pickup', async ({
    service: { shop },
  }) => {
    await signIn(shop);
    const [ring, clock, bracelet] = shop.repairs
      .filter(({ orderId }) => !orderId)
      .map(({ id: jobId, repairNumber: number }) => ({ jobId, number }));
    const lines = [
      { ...(await charge(8900, { pays: 'repair', ...ring })), cents: 8900 },
      { ...(await charge(60000, { pays: 'rest', jobId: 'special-207', number: 'SB-207' })), cents: 60000 },
    ];
    await charge(5000, { pays: 'repair', ...bracelet }); // its customer comes another day
    const free = { ...(await charge(0, { pays: 'repair', warranty: true, ...clock })), cents: 0 };
    await sell(shop);
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
    fail(shop, { kind: 'unreachable', path: '/link-order', times: 1 });
    const sale = await sell(shop, ...lines, free);
    await sell(shop);
    expect([ring, { jobId: 'special-207' }, clock, bracelet].map((job) => saleOf(shop, job?.jobId ?? ''))).toEqual([
      sale,
      sale,
      undefined,
      undefined,
    ]);
    expect(jobCharges.current().map(({ paidBy }) => paidBy?.id)).toEqual([sale, sale, undefined, sale]);
  });

  test('the last deposit is what has paid a special order', async ({ service: { shop } }) => {
    await signIn(shop);
    const order = shop.specialOrders.find(({ id }) => id === necklace.jobId);
    if (order) order.targetCents = 50000;
    await sell(shop, { ...(await charge(30000)), cents: 30000 });
    expect(saleOf(shop, necklace.jobId)).toBeUndefined();
    const last = await sell(shop, { ...(await charge(20000)), cents: 20000 });
    expect(saleOf(shop, necklace.jobId)).toBe(last);
    expect(jobCharges.current()).toEqual([]);
  });
});
