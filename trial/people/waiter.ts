import { createStore } from 'zustand/vanilla';
import { lineOf } from '../../demo/goods/prices.ts';
import type { Order, SentLine } from '../../demo/sales/orderRecord.ts';
import { takeTicket } from '../../demo/sales/tickets.ts';
import type { OrderRecord } from '../../src/service/orders/orderRecord.ts';
import type { TableRecord } from '../../src/tables/tableRecord.ts';
import type { Till } from '../till.ts';
import { addToCart, agreeing, dropChangedTicket, loadTicket, readInLanguage, takeMoney } from './cashier.ts';

/* What a waiter does for guests at their tables. */

export interface Dish {
  product: string;
  /** By it the dish is found again: in the books and on paper. */
  note: string;
  course?: number | null;
}

/** Most guests want their dish as it is. */
export type Ordered = Omit<Dish, 'note'> & Partial<Dish>;

/**
 * Answers whatever the register says; what did not print is printed again. True when it said that the kitchen has to hear
 * of an order from staff.
 */
export function readAlerts(till: Till): boolean {
  dropChangedTicket(till);
  const { register } = till;
  const { alerts } = register.useNoticeStore.getState();
  for (const { id, buttons } of alerts) register.pressAlertButton(id, buttons.at(-1));
  return alerts.some(({ text }) => text.includes('wird kein Küchen-/Bar-Bon gedruckt'));
}

/**
 * Adds dishes to what is in the cart, and parks it: on the ticket that was loaded, at a free table, or on a guest's card.
 * True when the kitchen has to hear of them from staff.
 */
export async function parkDishes(
  till: Till,
  tableNumber: string,
  dishes: readonly Ordered[],
  card: Parameters<Till['register']['handleSaveAsTicket']>[0] = {},
): Promise<boolean> {
  const { register, world } = till;
  const cart = register.useCartStore.getState;
  for (const { product, ...wishes } of dishes) addToCart(till, [product], wishes);
  cart().setFulfillmentType('DINE_IN');
  if (!cart().loadedTicketId) cart().setTableNumber(tableNumber);
  await register.handleSaveAsTicket(card);
  const isTold = readAlerts(till);
  // Somebody else serves the table.
  if (cart().items.length && world.chance(0.5)) await register.useAuthStore.getState().logout();
  return isTold;
}

/** The same on a device without printer and without network trouble. */
export function orderByHandheld({ shop }: Till, tableNumber: string, dishes: readonly Ordered[], ticket?: Order): void {
  const [staff] = shop.staff;
  const before = (ticket?.items ?? []).map((line): SentLine => ({ ...line, lineSubtotalCents: line.lineGrossCents }));
  const added = dishes.map(({ product, note, course }) => ({
    ...lineOf(shop, product),
    ...(note && { note }),
    ...(course && { course }),
  }));
  const body = { orderId: ticket?.id, tableNumber, fulfillmentType: 'DINE_IN', items: [...before, ...added] };
  if (staff) takeTicket(shop, { staff, device: 'handheld', replay: false }, body);
}

/** Takes cash for what is in the cart, and goes on once the guests have had a look at what they paid. */
export async function takeBillMoney(till: Till, onKey: (key: string) => void = () => {}): Promise<void> {
  const { register, pause } = till;
  let isPaid = false;
  await takeMoney(till, [], onKey, (orderId, info) => {
    isPaid = true;
    register.handlePaymentSuccess(orderId, info);
  });
  if (!isPaid) return;
  await pause(5000, 60000);
  register.handleReceiptDone();
}

export type TablesVisit = ReturnType<Till['register']['createTablesVisit']>;

/** Moves the guests of a table, or one of their dishes, to a free one; sometimes with restless hands. */
export async function moveGuests(till: Till, visit: TablesVisit, table: TableRecord): Promise<void> {
  const { register, world } = till;
  await agreeing(till, register.openTransferModal(table, visit));
  const { dialog } = visit.store.getState();
  const free = register.useTableListStore.getState().tables.filter(({ status }) => status === 'free');
  const target = free[world.between(0, free.length - 1)]?.number;
  if (dialog?.name !== 'transfer' || !target) return;
  const [first] = dialog.ticket.items ?? [];
  const itemIds = first?.id && world.chance(0.6) ? [first.id] : null;
  const move = { table: dialog.table, ticket: dialog.ticket, target, itemIds };
  await agreeing(till, register.moveToTable(move, visit));
  if (world.chance(0.5)) await agreeing(till, register.moveToTable(move, visit));
  visit.close();
}

/** Throws unless each dish, which its note names, was paid once, or once more for each that staff were told to give back. */
export function checkPaidOnce({ orders }: Till['shop'], notes: readonly string[], givenBack = 0): void {
  let left = givenBack;
  for (const note of notes) {
    const lines = orders.flatMap(({ items, ticketStatus }) =>
      items
        .filter((item) => item.note === note)
        .map(({ quantity }) => ({ quantity, isPaid: ticketStatus !== 'SAVED' })),
    );
    const isGivenBack = left > 0 && lines.length === 2;
    if (isGivenBack) left -= 1;
    if (lines.length !== (isGivenBack ? 2 : 1) || lines.some(({ quantity, isPaid }) => quantity !== 1 || !isPaid))
      throw new Error(`Dish ${note} stands in the books as ${JSON.stringify(lines)}.`);
  }
}

/** Takes all of a ticket into the cart, or one piece of it. */
export async function loadBill(till: Till, { id }: Order, isPart: boolean): Promise<boolean> {
  const { register, world } = till;
  const answer = await readInLanguage(till, id);
  // Whoever serves the table has to come.
  if (answer?.data.canServe === false) await register.useAuthStore.getState().logout();
  // Nothing else happens to a bill while a part that was paid still has to come off it.
  if (!answer || !(await register.maySplitBill(answer.data))) return false;
  const { getSettleBlockReason } = register.useCartStore.getState();
  // The way to the payment notes it anew for each cart.
  register.useAfterSaleStore.setState({ splitParentId: null });
  if (!isPart) return (await loadTicket(till, id)) && !getSettleBlockReason();
  const lines = answer.data.items ?? [];
  const part = register.buildSplitSelection(lines, new Map([[world.between(0, lines.length - 1), 1]]));
  if ((await register.loadSplitPart(answer.data, part, () => true)) !== 'loaded') return false;
  const { splitOriginalTicketId: splitParentId } = register.useCartStore.getState();
  register.useAfterSaleStore.setState({ splitParentId });
  return !getSettleBlockReason();
}

/** Takes the first dish of a ticket to another table, or all of it. */
export async function moveLine(till: Till, { id, items }: Order, target: string, isPart: boolean): Promise<void> {
  const { register, world } = till;
  const answer = await readInLanguage(till, id);
  if (!answer?.data.tableNumber || !target || !(await register.maySplitBill(answer.data))) return;
  const [first] = items;
  const itemIds = first?.id && isPart ? [first.id] : null;
  world.note(`moves ${itemIds ? first?.note : 'all'} of ${id} to ${target}`);
  const table = { number: answer.data.tableNumber } as Parameters<typeof register.sendMove>[0]['table'];
  await register.sendMove({ table, ticket: answer.data, target, itemIds }).catch(() => {});
}

/** The courses that can be called for. */
export const waitingCourses = ({ register }: Till, ticket: Order): number[] =>
  register.ticketCourses(ticket as OrderRecord).filter((course) => !ticket.firedCourses.includes(course));

/** Tells the kitchen to prepare a course. */
export async function callCourse({ register, world }: Till, ticket: Order, course: number): Promise<void> {
  world.note(`calls course ${course} of ${ticket.id}`);
  const list = createStore(() => ({ tickets: [] }));
  await register.createCourseStates(list).fireCourse(ticket as OrderRecord, course);
}
