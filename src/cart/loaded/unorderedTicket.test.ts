/*
 * Checks when a loaded ticket without lines leaves the cart and when it stays. Each test starts
 * with the seated guests' ticket loaded and a tip set, makes one change through the cart's own
 * actions and looks at the state after it. Lines in the cart keep the ticket there; money already
 * collected lets it go but stays itself, with its tip.
 */
import { beforeEach, expect, test } from 'vitest';
import { add, cart, product, startCart } from '../../../fixtures/cart.ts';

const seated = {
  id: 'huber',
  ticketNumber: 'T-9',
  tableNumber: '7',
  reservationId: 'r',
  customerName: 'Familie Huber',
  note: 'Kindersitz',
  items: [],
};
beforeEach(() => {
  startCart();
  cart().loadFromTicket(seated);
  // Set after loading, so that the tests can tell a cart that was emptied (0) from one left alone
  // (200).
  cart().setTipCents(200);
});

const company = (companyName: string) => cart().setBusinessCustomer({ id: 'c', companyName });
const caller = (name: string) => cart().setPhoneCustomer({ name, phone: '' });

// The last column holds what the change itself brings in. It must survive, because the cart is
// emptied first and the change laid over it.
test.each<[string, () => void, object]>([
  ['another table', () => cart().setTableNumber('5'), { tableNumber: '5', fulfillmentType: 'DINE_IN' }],
  ['no table', () => cart().setTableNumber(''), { fulfillmentType: 'DINE_IN' }],
  ['another order type', () => cart().setFulfillmentType('PICKUP'), { fulfillmentType: 'PICKUP' }],
  ['somebody who calls', () => caller('Nina'), { phoneCustomer: { name: 'Nina' } }],
  ['a company', () => company('Hotel'), { businessCustomer: { companyName: 'Hotel' } }],
  ['somebody else at the register', () => cart().leaveUnorderedTicket(), {}],
])(
  '%s takes the ticket of guests who have not ordered yet out of the cart, with all that is theirs',
  (_, change, kept) => {
    change();
    const left = {
      loadedTicketId: null,
      loadedReservationId: null,
      customer: null,
      tipCents: 0,
      note: '',
      tableNumber: '',
    };
    // The kept fields come second, so '5' replaces the empty table number expected otherwise.
    expect(cart()).toMatchObject({ ...left, ...kept });
  },
);

// A change counts as meant for others only if a value differs from the ticket's. A note is not
// compared, and a customer of null has no name to compare.
test.each<[string, () => void]>([
  ['its own table', () => cart().setTableNumber('7')],
  ['its own order type', () => cart().setFulfillmentType('DINE_IN')],
  ['its own guest', () => caller('Familie Huber')],
  ['a note', () => cart().setNote('Fenster')],
  ['nobody', () => cart().setBusinessCustomer(null)],
])('%s leaves it there', (_, change) => {
  change();
  expect(cart()).toMatchObject({ loadedTicketId: 'huber', loadedReservationId: 'r', tipCents: 200 });
});

test('once they order, the ticket goes with them', () => {
  // One line is enough: from here on neither the other table nor leaving explicitly removes the
  // ticket.
  add(product('coffee', 450));
  cart().setTableNumber('5');
  cart().leaveUnorderedTicket();
  expect(cart()).toMatchObject({ loadedTicketId: 'huber', tableNumber: '5', tipCents: 200 });
});

test('money that waits for its ticket stays', () => {
  const paidSplitLegs = [{ paymentTypeId: 'cash', paymentTypeName: 'Bargeld', isCash: true, amountCents: 500 }];
  cart().setPaidSplitLegs(paidSplitLegs);
  cart().setTableNumber('5');
  expect(cart()).toMatchObject({ loadedTicketId: null, tableNumber: '5', paidSplitLegs, tipCents: 200 });
});
