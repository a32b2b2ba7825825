// Guests who run up a bill on a card and pay it in the end.
import type { FastifyInstance } from 'fastify';
import { sum, totalOrder } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Order } from '../sales/orderRecord.ts';
import { dueCents, emptyOrder, isPaidFor, nextNumber, orderFor } from '../sales/orders.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import { holderOf, type NewCard, openAccountOf, openTabOf, readNewCard, refuseWithoutPin } from './guestCards.ts';

/** An open tab of a guest, opened with a card. */
export interface CardTab {
  /**
   * Orders point to this id; the tab keeps no list of them, so there is none to keep in step.
   */
  id: string;
  cardUid: string;
  firstName: string;
  lastName: string;
  openedAt: string;
  /** Paid or written off: the card is free for another guest. */
  closed?: true;
}

/**
 * A closed tab is answered like an unknown one.
 */
const findOpen = (shop: Shop, tabId: string): CardTab => {
  const found = shop.cardTabs.find(({ id, closed }) => !closed && id === tabId);
  if (!found) throw new Refusal(404, 'card_tab_not_found');
  return found;
};

/**
 * A ticket counts as open while it is SAVED. Removing that status is what takes it off the tab.
 */
const ticketsOf = (shop: Shop, { id }: CardTab): Order[] =>
  shop.orders.filter((order) => order.customerCardTabId === id && order.ticketStatus === 'SAVED');

/** The bill that was made of earlier tickets and is not paid yet. */
const openBillOf = (shop: Shop, { id }: CardTab): Order | undefined =>
  shop.orders.find(
    (order) =>
      order.customerCardTabId === id && !order.ticketNumber && order.status !== 'CANCELLED' && !isPaidFor(order),
  );

/** As registers see it. */
function recordOf(shop: Shop, { closed: _, ...tab }: CardTab) {
  // Tickets and an unpaid bill can stand side by side when the guest orders after the bill was
  // made. The total covers both, while the count and the list cover the tickets.
  const tickets = ticketsOf(shop, tab);
  const bill = openBillOf(shop, tab);
  return {
    ...tab,
    orderCount: tickets.length,
    totalCents: sum([...tickets, ...(bill ? [bill] : [])].map(dueCents)),
    settledOrderId: bill?.id ?? null,
    orders: tickets.map(({ id, ticketNumber, orderNumber, items, totalCents }) => {
      // Counts pieces and not lines: two coffees and one cake make 3.
      const itemCount = sum(items.map(({ quantity }) => quantity));
      return { id, ticketNumber, orderNumber, itemCount, totalCents };
    }),
  };
}

const tell = (shop: Shop, { id }: Pick<CardTab, 'id'>) => shop.events.emit('customer-card:updated', { id });

/** The tickets end as one order, which can only be paid whole. */
function billTab(shop: Shop, staff: StaffMember, tab: CardTab): Order {
  // Asking again gives the same bill and not a second one. Tickets saved since then wait until it
  // is paid.
  const open = openBillOf(shop, tab);
  if (open) return open;
  const tickets = ticketsOf(shop, tab);
  if (!tickets.length) throw new Refusal(409, 'card_tab_empty');
  const bill = emptyOrder(shop, 'POS');
  const items = tickets.flatMap((ticket) => ticket.items);
  // All lines move to one order and the discounts are added up: 200 on one ticket and 300 on
  // another become 500 on the bill. The kind of fulfilment is taken from the first ticket.
  Object.assign(bill, totalOrder(shop, { items, discountCents: sum(tickets.map((ticket) => ticket.discountCents)) }), {
    orderNumber: nextNumber(shop, 'POS'),
    fulfillmentType: tickets[0]?.fulfillmentType,
    customerCardTabId: tab.id,
    customerName: holderOf(tab),
    staffName: staff.name,
  });
  // The lines are on the bill now. If the tickets stayed open, the tab would count the same money
  // twice.
  for (const ticket of tickets) {
    delete ticket.ticketStatus;
    Object.assign(ticket, { status: 'CANCELLED', updatedAt: bill.createdAt });
  }
  shop.orders.push(bill);
  tell(shop, tab);
  return bill;
}

/** Something was ordered on a card. */
export function tellTab(shop: Shop, { customerCardTabId: id }: Order): void {
  // An order without a tab is passed over, so callers need not check.
  if (id) tell(shop, { id });
}

/** A paid bill ends its tab, unless the guest has ordered more since. */
export function settleTab(shop: Shop, bill: Order): void {
  const tab = shop.cardTabs.find(({ id, closed }) => !closed && id === bill.customerCardTabId);
  // Does nothing for a bill without an open tab, or for one that is not paid in full.
  if (!tab || !isPaidFor(bill)) return;
  bill.status = 'COMPLETED';
  // Looked at after the bill is completed. A tab with new tickets stays open and can be billed
  // again.
  if (!ticketsOf(shop, tab).length && !openBillOf(shop, tab)) tab.closed = true;
  tell(shop, tab);
}

/** Something was booked to a card. */
export function refuseWithoutTab(shop: Shop, tabId: string | undefined): void {
  // An order that names no tab passes.
  if (tabId && !shop.cardTabs.some(({ id, closed }) => !closed && id === tabId))
    throw new Refusal(404, 'card_tab_not_open');
}

export function serveCardTabs(app: FastifyInstance, shop: Shop): void {
  type ById<Body = unknown> = { Params: { id: string }; Body: Body };
  const path = '/pos/customer-cards';

  app.get(path, () => shop.cardTabs.filter(({ closed }) => !closed).map((tab) => recordOf(shop, tab)));
  app.get<{ Params: { uid: string } }>(`${path}/by-uid/:uid`, ({ params }) => {
    const tab = openTabOf(shop, params.uid);
    if (!tab) throw new Refusal(404, 'card_tab_not_open');
    return recordOf(shop, tab);
  });
  app.post<{ Body: NewCard }>(path, ({ body }) => {
    // Asked only when a tab is opened. Tabs that are already open can still be billed, paid or
    // written off when the feature is off.
    if (!shop.features.customerCardTab) throw new Refusal(403, 'customer_card_tab_disabled');
    const guest = readNewCard(body);
    if (openTabOf(shop, guest.cardUid)) throw new Refusal(409, 'card_tab_already_open');
    // The other half of the rule for cards: one that carries a balance cannot run up a bill too.
    // The answer names its holder.
    const account = openAccountOf(shop, guest.cardUid);
    if (account) throw new Refusal(409, 'card_in_use_as_balance', { holder: holderOf(account) });
    const tab = { id: shop.id(), ...guest, openedAt: new Date(shop.now()).toISOString() };
    shop.cardTabs.push(tab);
    tell(shop, tab);
    return recordOf(shop, tab);
  });
  app.put<ById<NewCard>>(`${path}/:id`, ({ params, body }) => {
    const tab = findOpen(shop, params.id);
    // The tab's own card number is put after the body and wins, so that a change of name cannot
    // move the tab to another card.
    Object.assign(tab, readNewCard({ ...body, cardUid: tab.cardUid }));
    tell(shop, tab);
    return recordOf(shop, tab);
  });
  app.post<ById>(`${path}/:id/bill`, ({ params, staff }) => ({
    bill: orderFor(shop, staff, billTab(shop, staff, findOpen(shop, params.id))),
  }));
  app.post<ById<{ pin?: string; reason?: string }>>(`${path}/:id/write-off`, ({ params, body, staff }) => {
    const tab = findOpen(shop, params.id);
    refuseWithoutPin(staff, body?.pin);
    if (!body.reason?.trim()) throw new Refusal(400, 'invalid_request');
    const bill = openBillOf(shop, tab);
    // Tickets that went into the bill are no longer SAVED, so nothing is counted twice here.
    const lost = [...ticketsOf(shop, tab), ...(bill ? [bill] : [])];
    for (const order of lost) {
      // Without the status the ticket is off the tab, and the cancellation does the same for the
      // bill.
      delete order.ticketStatus;
      Object.assign(order, { status: 'CANCELLED', cancelledAt: new Date(shop.now()).toISOString() });
    }
    // Closes even a tab on which nothing is open; the count in the answer is then zero.
    tab.closed = true;
    tell(shop, tab);
    return { writtenOffCents: sum(lost.map(({ totalCents }) => totalCents)), orderCount: lost.length };
  });
}
