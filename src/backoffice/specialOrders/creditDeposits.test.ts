/*
 * Checks how a deposit gets from the cart to its special order. The first group plays whole
 * courses against the demo shop: `charge` puts a line into the cart and notes it, `sell` books a
 * sale and runs `creditDeposits`, and `credited` reads what has arrived. The second group calls
 * `soldAt` and `paidDeposits` directly, with sales and notes made up for the purpose.
 */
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
import { chargeInCart } from '../orderLink/chargedLine.ts';
import { creditDeposits, noteDeposit } from './creditDeposits.ts';
import { depositNotes } from './depositNotes.ts';
import { paidDeposits } from './paidDeposits.ts';
import type { SpecialOrder } from './specialOrder.ts';

/**
 * Has to match a special order of the demo shop: `credited` finds it by the id, the listing by the
 * number.
 */
const necklace = { id: 'special-208', specialNumber: 'SB-208' };

/** A deposit for the necklace lies in the cart. */
async function charge(cents: number): Promise<{ productId: string; productName: string }> {
  await new Promise((resolve) => setTimeout(resolve, 2)); // each line has a time of its own in its id
  const line = chargeInCart(`Anzahlung ${necklace.specialNumber}`, cents);
  if (!line) throw new Error('The cart takes nothing.');
  await noteDeposit(necklace, line, cents);
  return { productId: line.productId, productName: line.name };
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
  // The tax is contained in the total: 25000 cents at 8.1 percent hold 25000 * 8.1 / 108.1,
  // rounded 1873.
  const taxCents = Math.round((totalCents * 8.1) / 108.1);
  const payments = sale.payments?.map((payment) => ({ ...payment, amountCents: totalCents }));
  // Without deposits the sample sale is booked as it is: another customer, who pays nothing for
  // the necklace.
  const body = deposits.length ? { ...sale, items, payments, totalCents, subtotalCents: totalCents, taxCents } : sale;
  const { data } = await api.post<{ id: string }>('/pos/orders', body);
  // `creditDeposits` looks only at the sales in this store, so the list has to be fetched before
  // it runs.
  await useOrdersStore.getState().fetchPosOrders();
  await creditDeposits();
  return data.id;
}

/**
 * Gives undefined if the special order is not found, so a wrong id cannot pass for an empty list
 * of deposits.
 */
const credited = ({ specialOrders }: Shop) =>
  specialOrders.find(({ id }) => id === necklace.id)?.deposits.map(({ cents }) => cents);

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  startPayments();
  startCart();
  // The store outlives a single test; without this, sales of the test before would be looked
  // through again.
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
    // One more run goes through the whole list, the paid sale included. Its note is settled and
    // gone, so the 25000 are credited once.
    await sell(shop);
    expect(credited(shop)).toEqual([25000]);
    expect(toasts()).toEqual(['Anzahlung CHF 250.00 verbucht — Restbetrag aktualisiert.']);
    expect(await depositNotes.read()).toEqual([]);
  });

  test('is known by its name where the service keeps no product, the oldest first', async ({ service: { shop } }) => {
    await signIn(shop);
    const parked = await charge(10000);
    const paid = await charge(20000);
    // Both deposits were charged under the same name, and the sale has no product to tell them
    // apart. The older note is used up, though it says 10000, while the credited 20000 come from
    // the line.
    await sell(shop, { productName: paid.productName, cents: 20000 });
    // A second run over the same sale must not use up the other note. `settle` has put the sale
    // into its `notIn`, so it waits for the next one.
    await creditDeposits();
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
    // Where the lines are unknown, `paidDeposits` takes all noted deposits as paid. `creditFrom`
    // therefore passes over a bill without lines and with a total of 0, and the note goes on
    // waiting.
    expect(shop.orders.at(-1)).toMatchObject({ items: [], ticketStatus: 'PAID' });
    await useOrdersStore.getState().fetchPosOrders();
    await creditDeposits();
    expect(credited(shop)).toEqual([]);
    expect(await depositNotes.read()).toHaveLength(1);
  });

  test('that is given back counts no more', async ({ service: { shop } }) => {
    await signIn(shop);
    const sale = await sell(shop, { ...(await charge(30000)), cents: 30000 });
    // Asks the service anew each time. Nothing runs `creditDeposits` after the refund, so the fall
    // from 30000 to 0 comes from the service's own figures.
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
    // Only one request is refused. A second try would go through and show up in `credited`, so the
    // empty list at the end proves that there was none.
    fail(shop, { kind: 'refuse', path: '/deposit', times: 1 });
    await sell(shop, { ...line, cents: 30000 });
    expect(alert()?.text).toMatch(/bitte manuell prüfen \(SB-208\)$/);
    expect(await depositNotes.read()).toHaveLength(1); // should the register die now, the next run goes on
    // The note still waits here, but while the alert is open its key stands in `refused`, which
    // keeps this run from asking again for the same sale.
    await sell(shop);
    press('OK');
    // Closing the alert settles the note without anyone waiting for it, so the check has to wait
    // until the list is empty.
    await until(async () => expect(await depositNotes.read()).toEqual([]));
    await sell(shop);
    expect(credited(shop)).toEqual([]);
  });
});

describe('which sale has paid it', () => {
  const at = '2026-12-31T10:00:00Z';
  const time = Date.parse(at);
  // `soldAt` answers in milliseconds, and with 0 for what is not sold. `creditFrom` wants a note
  // to be no younger than that time, so 0 lets none through.
  test.for([
    ['a sale', { createdAt: at }, time],
    ['a ticket, by its payment', { createdAt: at, ticketPaidAt: '2026-12-31T11:00:00Z' }, time + 3_600_000],
    ['no parked ticket', { createdAt: at, ticketStatus: 'SAVED' }, 0],
    ['no cancelled one', { createdAt: at, status: 'CANCELLED' }, 0],
    ['none that waits for the network', {}, 0],
  ] as const)('%s', ([, order, expected]) => expect(soldAt({ id: 'sale', ...order })).toBe(expected));

  // The notes share special order and name, as `paidDeposits` gets them for one order at a time;
  // only product, amount and time differ.
  const note = (productId: string, amountCents: number, noted: number) => ({
    ...{ locationId: '', specialOrderId: 'necklace', number: 'SB-1', name: 'Anzahlung SB-1', notIn: [] },
    ...{ productId, amountCents, at: noted },
  });

  test('without lines the noted amounts count', () => {
    expect(paidDeposits([note('a', 300, 1)], null).cents).toBe(300);
  });

  test('with one from another register on the same ticket, both ask for the same', () => {
    const lines = [
      { productId: 'a', productName: 'Anzahlung SB-1', lineGrossCents: 300 },
      { productId: 'b', productName: 'Anzahlung SB-1', lineGrossCents: 200 },
      { productId: 'tea', productName: 'Tee', lineGrossCents: 5 },
    ];
    // Each register knows just its own note. Here line `a` matches it, and line `b` joins by the
    // same name: 300 + 200 = 500. The other side comes to the same sum, which it must, as both
    // send the same idempotency key. The tea shares neither product nor name, so its 5 stay out.
    const here = paidDeposits([note('a', 300, 1)], lines);
    const there = paidDeposits([note('b', 200, 2)], lines);
    expect([here.cents, there.cents]).toEqual([500, 500]);
    // Only the register's own note is reported as paid, although the cents cover both lines.
    expect(here.paid.map(({ productId }) => productId)).toEqual(['a']);
  });
});
