/*
 * Runs setLineQuantity against the shop fixture to see what happens when the last line of a loaded
 * ticket is taken away. The first test answers the question both ways and compares the cart with
 * the shop's ticket; the second has a cart that lags behind the shop.
 */
import { beforeEach, expect } from 'vitest';
import { cart } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { setLineQuantity } from './lineQuantity.ts';

beforeEach(startPayments);

test.for<[answer: string, inCart: number, status: string]>([
  ['Abbrechen', 1, 'SAVED'],
  ['Löschen', 0, 'CANCELLED'],
])(
  'whoever takes the last dish off a ticket is asked whether that is to be deleted: %s',
  async ([answer, inCart, status], { service: { shop } }) => {
    await signIn(shop);
    const ticket = shop.orders.find(({ tableNumber, ticketStatus }) => tableNumber === '3' && ticketStatus === 'SAVED');
    if (!ticket) throw new Error('nobody sits there');
    // A copy, so that changes in the cart cannot reach the shop's own record, which is checked at
    // the end.
    cart().loadFromTicket(structuredClone(ticket) as OrderRecord);
    // Always index 0, since the remaining lines move up. No question may appear before the last
    // line.
    while (cart().items.length > 1) setLineQuantity(0, 0);
    expect(alert()).toBeUndefined();
    setLineQuantity(0, 0);
    await until(() => expect(alert()?.text).toMatch(/^Bon T-\d+ löschen \(Tisch 3 · /));
    press(answer);
    await until(() => expect(cart().items).toHaveLength(inCart));
    // A deletion shows in status, an open ticket in ticketStatus, so the two are read as one
    // value.
    const state = () => (ticket.status === 'CANCELLED' ? ticket.status : ticket.ticketStatus);
    await until(() => expect([state(), cart().loadedTicketId]).toEqual([status, inCart ? ticket.id : null]));
  },
);

test('a ticket on which a colleague has ordered meanwhile is not deleted', async ({ service: { shop } }) => {
  await signIn(shop);
  const ticket = shop.orders.find(({ tableNumber }) => tableNumber === '5');
  if (!ticket) throw new Error('nobody sits there');
  // The cart gets only the first line while the shop keeps them all, as if the others had been
  // ordered elsewhere since.
  cart().loadFromTicket({ ...structuredClone(ticket), items: ticket.items.slice(0, 1) } as OrderRecord);
  setLineQuantity(0, 0);
  await until(() => expect(alert()?.title).toBe('Bon auf anderem Gerät geändert'));
  expect(cart().items).toHaveLength(1);
});
