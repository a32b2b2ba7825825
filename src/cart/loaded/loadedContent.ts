import { filledText } from '../../platform/outsideData.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { buildLoadedSettle } from '../../service/orders/payable.ts';
import type { SplitSelectionEntry } from '../../service/orders/split/splitSelection.ts';
import type { LoadedOrder, LoadedTicket, SplitPart } from '../store/cartState.ts';

const storedFields = ({ items, heldCourses, tableNumber }: OrderRecord) => ({
  loadedTicketItems: items ?? [],
  loadedHeldCourses: heldCourses ?? null,
  loadedTableNumber: tableNumber ?? '',
});

export const loadedTicket = (ticket: OrderRecord, ticketNumber: string): LoadedTicket => ({
  ...storedFields(ticket),
  loadedTicketId: ticket.id,
  loadedTicketNumber: ticketNumber,
  loadedTotalCents: null,
  loadedSettle: null,
  loadedReservationId: filledText(ticket.reservationId),
  splitOriginalTicketId: null,
  splitSelectedItems: null,
});

export const loadedOrder = (order: OrderRecord): LoadedOrder => ({
  ...storedFields(order),
  loadedTicketId: order.id,
  loadedTicketNumber: null,
  loadedTotalCents: typeof order.totalCents === 'number' ? order.totalCents : null,
  loadedSettle: buildLoadedSettle(order),
  loadedReservationId: null,
  splitOriginalTicketId: null,
  splitSelectedItems: null,
});

/** What the cart holds with a saved ticket in it, or with an order that has no ticket number. */
export const loadedContent = (order: OrderRecord): LoadedTicket | LoadedOrder =>
  order.ticketNumber ? loadedTicket(order, order.ticketNumber) : loadedOrder(order);

/** The same order at what it costs now. */
export const repricedOrder = (loaded: LoadedOrder, order: OrderRecord): LoadedOrder => {
  const { loadedSettle, loadedTotalCents } = loadedOrder(order);
  return { ...loaded, loadedSettle, loadedTotalCents: loadedTotalCents ?? loaded.loadedTotalCents };
};

/** What the cart holds with these lines of a ticket in it, which a guest pays apart. */
export const splitPart = (
  ticket: OrderRecord,
  lines: OrderLine[],
  selection: readonly SplitSelectionEntry[],
): SplitPart => ({
  ...storedFields({ ...ticket, items: lines }),
  loadedTicketId: null,
  loadedTicketNumber: ticket.ticketNumber || null,
  loadedTotalCents: null,
  loadedSettle: null,
  loadedReservationId: null,
  splitOriginalTicketId: ticket.id,
  splitSelectedItems: [...selection],
});
