// A waiter takes orders at the table. The device has no printer: a register of the shop prints for it.
import { lineOf } from '../goods/prices.ts';
import type { Order, SentLine } from '../sales/orderRecord.ts';
import { isOpenTicket, openTicketAt, takeTicket } from '../sales/tickets.ts';
import type { Shop } from '../shop.ts';

const DEVICE = 'handheld';

type Dish = [productId: string, quantity: number, course?: number];
const dinner: Dish[] = [
  ['mineralwasser', 2],
  ['blattsalat-mit-ei', 2, 1],
  ['pizza-margherita', 1, 2],
  ['aelplermagronen', 1, 2],
  ['espresso', 2, 3],
];
const more: Dish[] = [
  ['lagerbier', 1],
  ['kaesewaehe', 1, 2],
];

function save(shop: Shop, dishes: Dish[], tableNumber: string | null, open?: Order): Order | undefined {
  const staff = shop.staff.find(({ id }) => id === 'aylin');
  if (!staff) return undefined;
  const before = (open?.items ?? []).map((line): SentLine => ({ ...line, lineSubtotalCents: line.lineGrossCents }));
  const ordered = dishes.map(([id, quantity, course = null]) => ({ ...lineOf(shop, id, quantity), course }));
  const items = [...before, ...ordered];
  const caller = { staff, device: DEVICE, replay: false };
  return takeTicket(shop, caller, { orderId: open?.id, tableNumber, fulfillmentType: 'DINE_IN', items });
}

/** Guests sit down at a free table and order three courses. */
export function opensTable(shop: Shop, dishes = dinner): Order | undefined {
  const free = shop.tables.find(({ number, openedAt }) => !openedAt && !openTicketAt(shop, number));
  return save(shop, dishes, free?.number ?? null);
}

/** Guests want something more: unless a table is named, those it served last. */
export function addsToTable(shop: Shop, dishes = more, table?: string): Order | undefined {
  const open = shop.orders.findLast(
    (order) => isOpenTicket(order) && (table ? order.tableNumber === table : order.savedByDevice === DEVICE),
  );
  return open && save(shop, dishes, open.tableNumber, open);
}
