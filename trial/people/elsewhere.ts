import { closeDay, openDay } from '../../demo/day/registerDay.ts';
import { cashInDrawer } from '../../demo/sales/cash.ts';
import type { Order } from '../../demo/sales/orderRecord.ts';
import { payTicket, saveTicket } from '../../demo/sales/tickets.ts';
import { sampleSale } from '../../demo/sampleSale.ts';
import type { Shop } from '../../demo/shop.ts';
import type { Till } from '../till.ts';
import { BEER, type Sale } from './sale.ts';

/* What others do to the shop while somebody sells here. */

/** Another register opens a ticket, or puts more on one. */
export function saveElsewhere(shop: Shop, goods: Record<string, number>, ticket?: Order): Order {
  const [staff] = shop.staff;
  if (!staff) throw new Error('Nobody works here.');
  const { items = [] } = sampleSale(shop, goods, { fulfillmentType: 'DINE_IN' });
  const before = ticket?.items.map((line) => ({ ...line, lineSubtotalCents: line.lineGrossCents })) ?? [];
  const caller = { staff, device: 'elsewhere', replay: true };
  const body = { orderId: ticket?.id, items: [...before, ...items], fulfillmentType: 'DINE_IN' };
  return Object.assign(saveTicket(shop, caller, body), { savedByDevice: caller.device });
}

export function bringBeer(sale: Sale, { shop, world }: Till): void {
  const ticket = shop.orders.find(({ id, ticketStatus }) => id === sale.orderId && ticketStatus === 'SAVED');
  if (!ticket) return;
  world.note('somebody brings a beer');
  sale.beers += 1;
  saveElsewhere(shop, { [BEER]: 1 }, ticket);
}

const ELSEWHERE = 'elsewhere';

/** Another register, where the same person is signed in, takes cash for the ticket that the guest is paying here. */
export function payElsewhere(sale: Pick<Sale, 'orderId' | 'paidElsewhere'>, { shop, world, register }: Till): void {
  const ticket = shop.orders.find(({ id, ticketStatus }) => id === sale.orderId && ticketStatus === 'SAVED');
  const staff = shop.staff.find(({ id }) => id === register.useAuthStore.getState().user?.id);
  if (!ticket || !staff || shop.lock.locked) return;
  world.note('another register takes the money');
  sale.paidElsewhere = true;
  const payment = { paymentTypeId: 'pay-cash', amountCents: ticket.totalCents, reference: ELSEWHERE };
  payTicket(shop, { staff, device: ELSEWHERE, replay: false }, ticket, { payments: [payment] });
}

/** Whether the service refused a write of this register since another one has taken the money for its ticket. */
export const isForTicketPaidElsewhere = (
  { shop }: Till,
  { id: key, url, data }: { id: string; url: string; data?: unknown },
): boolean =>
  shop.orders.some(
    ({ id, ticketNumber, ticketStatus, payments }) =>
      (payments.some(({ reference }) => reference === ELSEWHERE) ||
        // Under this key nothing was booked.
        (ticketStatus !== 'SAVED' && !shop.answers.has(key))) &&
      (url === `/pos/tickets/${ticketNumber}/pay` || (data as { orderId?: string } | undefined)?.orderId === id),
  );

/** Somebody closes the day in the back office, or takes a pause there, and thinks better of it. */
export function lockFromOutside({ shop, world }: Till): void {
  if (world.chance(0.5)) closeDay(shop);
  else Object.assign(shop.lock, { locked: true, lockReason: 'PAUSE' });
  world.note(`the register is locked: ${shop.lock.lockReason}`);
  world.after(world.between(0, 900000), () => openDay(shop, cashInDrawer(shop)));
}
