import { beforeEach, expect, test } from 'vitest';
import { add, alerts, cart, product, startCart } from '../../fixtures/cart.ts';
import { alert, press } from '../../fixtures/checkout.ts';
import type { PaymentLeg } from '../cart/collected/paymentLegs.ts';
import { takeCartTo } from './takeCartTo.ts';

beforeEach(startCart);

const pizza = { id: 'l1', productId: 'pizza', productName: 'Pizza', quantity: 1, unitBasePriceCents: 2100 };
const ticket = {
  id: 't1',
  ticketNumber: 'T-1',
  ticketStatus: 'SAVED',
  tableNumber: '21',
  customerName: 'Huber',
  items: [{ ...pizza, lineGrossCents: 2100, note: 'scharf' }],
  totalCents: 2100,
};

const choose = (number: string) => takeCartTo(number, () => cart().setTableNumber(number));
const state = () => `${cart().loadedTicketId} ${cart().tableNumber} ${cart().items.length}`;
const cash: PaymentLeg = { paymentTypeId: 'c', paymentTypeName: 'Bar', isCash: true, amountCents: 500 };

test.each<[string, () => unknown, string, string[]]>([
  ['an unchanged one goes back', () => {}, 'null 7 0', []],
  ['a ticket without a table gets it', () => cart().loadFromTicket({ ...ticket, tableNumber: null }), 't1 7 1', []],
  ['new lines come along', () => [cart().clearCart(), add(product('tee', 450))], 'null 7 1', []],
  ['a line more', () => add(product('tee', 450)), 't1 21 2', ['Ganzen Bon verschieben?']],
  ['another quantity', () => cart().updateQuantity(0, 2), 't1 21 1', ['Ganzen Bon verschieben?']],
  ['the note of a line', () => cart().updateItemNote(0, ''), 't1 21 1', ['Ganzen Bon verschieben?']],
  [
    'a discount',
    () => cart().setDiscount({ type: 'FIXED', value: 0, amountCents: 100 }),
    't1 21 1',
    ['Ganzen Bon verschieben?'],
  ],
  ['a note', () => cart().setNote('Geburtstag'), 't1 21 1', ['Ganzen Bon verschieben?']],
  ['another customer', () => cart().setCustomer({ name: 'Meier' }), 't1 21 1', ['Ganzen Bon verschieben?']],
  ['money was taken', () => cart().setPaidSplitLegs([cash]), 't1 21 1', ['Tisch 21: Bon bleibt']],
])('a bill of table 21 in the cart, and table 7 is chosen: %s', (_, change, expected, said) => {
  cart().loadFromTicket(ticket);
  change();
  choose('7');
  expect([state(), alerts()]).toEqual([expected, said]);
});

test('a changed bill moves as a whole when staff say so', () => {
  cart().loadFromTicket(ticket);
  add(product('tee', 450));
  choose('7');
  expect(alert()?.text).toContain('Der Bon von Tisch 21 enthält Änderungen');
  press('Ganzen Bon verschieben');
  expect(state()).toBe('t1 7 2');
});
