import type { OrderRecord } from '../../src/service/orders/orderRecord.ts';
import type { TableRecord } from '../../src/tables/tableRecord.ts';
import { addToCart, agreeing, dropChangedTicket, sendRefusedAgain, takeMoney } from '../people/cashier.ts';
import { sumOf } from '../people/sale.ts';
import { moveGuests, orderByHandheld, type TablesVisit } from '../people/waiter.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

const STEPS = [
  'order',
  'load',
  'add',
  'wish',
  'remove',
  'park',
  'payPart',
  'payAll',
  'move',
  'discount',
  'void',
] as const;
type Step = (typeof STEPS)[number];

/** Says that a guest has paid too much. */
const GIVES_BACK = /zurückgeben/;

/** Each is ordered once, so that its product tells which one it is. */
interface Dish {
  product: string;
  /** Ordered and not taken off again, as far as staff know. */
  isOrdered: boolean;
  /** Taken off, and the bill was saved without it. */
  isOff?: boolean;
  /** At half the price, and the bill was saved so. */
  isReduced?: boolean;
}

/** What one waiter does, over all lives of a register. */
interface Waiter {
  steps: Step[];
  isHere: boolean;
  /** What lies in the cart and was not parked. */
  inCart: Dish[];
  /** What was done to dishes on the bill in the cart, which was not parked since. */
  takenOff: Dish[];
  reduced: Dish[];
}

/**
 * Two waiters serve one table, each at a register of their own, and do what comes to their minds. In the end each dish that
 * was ordered is on one bill, open or paid, unless staff were told otherwise.
 */
export function sharedTable(world: World): Story {
  const { between, chance } = world;
  const pick = <Thing>(things: readonly Thing[]): Thing => things[between(0, things.length - 1)] as Thing;
  const dishes: Dish[] = [];
  const told = new Set<string>();
  /** What guests have paid, by the key of its booking, and the bookings that staff saw refused. */
  const taken = new Map<string, number>();
  const refused = new Set<string>();
  /** Where the guests of a bill have gone. */
  const movedTo = new Map<string, string>();
  let place = '';
  let others: Set<string> | undefined;
  const waiters: Waiter[] = [1, 2].map(() => ({ steps: [], isHere: false, inCart: [], takenOff: [], reduced: [] }));
  // Whoever comes first has to order something.
  const count = between(3, 9);
  for (let each = 0; each < count; each += 1) waiters[each % 2]?.steps.push(chance(0.6) ? 'order' : pick(STEPS));

  const productsOf = ({ shop }: Till) =>
    shop.menu.flatMap(({ products }) =>
      products.filter(
        ({ groupIds, openPrice, unit, variants }) => !groupIds.length && !openPrice && !unit && !variants.length,
      ),
    );

  const notOrderedYet = (till: Till) =>
    productsOf(till).filter(({ id }) => !dishes.some(({ product }) => product === id));

  /** Closes what the register has said. */
  const hear = ({ register }: Till): void => {
    for (const { id, buttons } of register.useNoticeStore.getState().alerts)
      register.pressAlertButton(id, buttons.at(-1));
  };
  const agree = (till: Till, work: Promise<unknown>) => agreeing(till, work, hear);

  const seat = (till: Till): void => {
    place = '7';
    const free = notOrderedYet(till);
    const first = [1, 2].map((at) => ({ product: free[at * 5]?.id ?? '', isOrdered: true }));
    dishes.push(...first);
    orderByHandheld(
      till,
      place,
      first.map(({ product }) => ({ product, note: '' })),
    );
  };

  const tableAt = ({ register }: Till): TableRecord | undefined => {
    const { tables } = register.useTableListStore.getState();
    place ||= tables.find(({ status, reservation }) => status === 'free' && !reservation)?.number ?? '';
    return tables.find(({ number }) => number === place);
  };

  /** Takes the table's bill into the cart, or the cart to the table. */
  const load = async (till: Till, visit: TablesVisit): Promise<boolean> => {
    const { register } = till;
    let isAtSelling = false;
    const toSelling = () => {
      isAtSelling = true;
    };
    const table = tableAt(till);
    if (table?.orderId) await agree(till, register.handleTableCheckout(table, visit, toSelling));
    else if (table) register.handleTablePress(table, visit, toSelling);
    hear(till);
    return isAtSelling;
  };

  const pay = async (till: Till, waiter: Waiter): Promise<void> => {
    const { register } = till;
    let key = '';
    let cents = 0;
    await takeMoney(
      till,
      [],
      (bookingKey) => {
        key = bookingKey;
        cents = register.currentAmounts().grandTotalCents;
      },
      (orderId, info) => {
        taken.set(key, cents);
        for (const dish of waiter.inCart.splice(0)) dish.isOrdered = true;
        register.handlePaymentSuccess(orderId, info);
        register.handleReceiptDone();
      },
    );
  };

  const payPart = async (till: Till, waiter: Waiter): Promise<void> => {
    const { register } = till;
    const orderId = tableAt(till)?.orderId;
    const answer = orderId
      ? await register.api.get<OrderRecord>(`/pos/orders/${orderId}`).catch(() => undefined)
      : undefined;
    if (!answer?.data.items?.length || !(await register.maySplitBill(answer.data))) return;
    const part = register.buildSplitSelection(
      answer.data.items,
      new Map([[between(0, answer.data.items.length - 1), 1]]),
    );
    register.useCartStore.getState().clearCart();
    waiter.inCart = [];
    if ((await register.loadSplitPart(answer.data, part, () => true)) === 'loaded') await pay(till, waiter);
  };

  const take = async (till: Till, waiter: Waiter, visit: TablesVisit, step: Step): Promise<void> => {
    const { register } = till;
    const cart = register.useCartStore.getState;
    const names = cart().items.map(({ product }) => product.id);
    world.note(`waiter ${waiters.indexOf(waiter) + 1} wants to ${step}, with ${names} in the cart`);
    // What staff have let go of is ordered anew, if anybody still wants it.
    waiter.inCart = waiter.inCart.filter(({ product }) => cart().items.some((line) => line.product.id === product));
    waiter.takenOff = waiter.takenOff.filter(({ product }) => names.length && !names.includes(product));
    waiter.reduced = waiter.reduced.filter(({ product }) =>
      cart().items.some((line) => line.product.id === product && line.itemDiscount),
    );
    switch (step) {
      case 'order':
        await take(till, waiter, visit, 'add');
        return take(till, waiter, visit, 'park');
      case 'load':
        await load(till, visit);
        return;
      case 'add': {
        const dish = { product: pick(notOrderedYet(till)).id, isOrdered: false };
        dishes.push(dish);
        for (let tries = 0; !cart().items.length && !(await load(till, visit)) && tries < 5; tries += 1) {
          await till.pause(1000, 5000);
          await visit.reload();
        }
        addToCart(till, [dish.product]);
        if (cart().items.some((line) => line.product.id === dish.product)) waiter.inCart.push(dish);
        return;
      }
      // A dish that was ordered is wanted otherwise, or costs less.
      case 'wish': {
        if (!cart().items.length) await load(till, visit);
        const at = cart().items.length ? between(0, cart().items.length - 1) : 0;
        const dish = dishes.find(({ product }) => product === cart().items[at]?.product.id);
        if (at % 2) cart().setItemDiscount(at, { type: 'PERCENTAGE', value: 50 });
        else if (dish) cart().updateItemNote(at, 'ohne Salz');
        if (dish && cart().items[at]?.itemDiscount) waiter.reduced.push(dish);
        return take(till, waiter, visit, 'park');
      }
      case 'remove': {
        const at = between(0, cart().items.length - 1);
        const dish = dishes.find(({ product }) => product === cart().items[at]?.product.id);
        if (!dish) return;
        dish.isOrdered = false;
        waiter.inCart = waiter.inCart.filter((each) => each !== dish);
        waiter.takenOff.push(dish);
        return cart().removeItem(at);
      }
      case 'park': {
        const news = waiter.inCart;
        // Both often do it at the same moment. The service then tells each of the other's dishes, but not of their prices.
        const apart = waiter.reduced.length ? 400 * (waiters.indexOf(waiter) + 1) : 0;
        const wait = 10_000 - (world.now() % 10_000) + apart;
        if (chance(0.8)) await till.pause(wait, wait);
        await agree(till, Promise.all([register.handleSaveAsTicket(), register.handleSaveAsTicket()]));
        if (cart().items.length) return;
        for (const dish of news) dish.isOrdered = true;
        for (const dish of waiter.takenOff) dish.isOff = true;
        for (const dish of waiter.reduced) dish.isReduced = true;
        waiter.inCart = [];
        return;
      }
      case 'payPart':
        return payPart(till, waiter);
      case 'payAll':
        if (cart().items.length || (await load(till, visit))) await pay(till, waiter);
        return;
      case 'move': {
        const table = tableAt(till);
        if (!table?.orderId) return;
        await moveGuests(till, visit, table);
        const { tableNumber } = till.shop.orders.find(({ id }) => id === table.orderId) ?? {};
        if (tableNumber && tableNumber !== table.number) movedTo.set(table.orderId, tableNumber);
        return;
      }
      case 'discount':
        return cart().setDiscount({ type: 'FIXED', value: 0, amountCents: 100 });
      case 'void': {
        const table = tableAt(till);
        if (table?.orderId)
          await agree(till, register.clearTable(table as Parameters<typeof register.clearTable>[0], visit));
        return;
      }
    }
  };

  const serve = async (till: Till, waiter: Waiter): Promise<void> => {
    const { register, pause, signedIn } = till;
    await register.useOfflineQueueStore.getState().load();
    register.setJoinTest(register.ticketToJoin);
    others ??= new Set(till.shop.orders.map(({ id }) => id));
    // Mostly the guests have ordered before.
    if (!place && chance(0.8)) seat(till);
    waiter.inCart = [];
    const visit = register.createTablesVisit();
    await signedIn();
    waiter.isHere = true;
    while (waiters.some(({ isHere }) => !isHere)) await pause(1000, 1000);
    for (let step = waiter.steps[0]; step; step = waiter.steps[0]) {
      await pause(0, 20_000);
      await signedIn();
      hear(till);
      await sendRefusedAgain(till);
      if (dropChangedTicket(till)) waiter.inCart = [];
      const leave = visit.open();
      await visit.reload();
      await pause(0, 100);
      waiter.steps.shift();
      await take(till, waiter, visit, step);
      hear(till);
      leave();
    }
    // Nobody turns a register off right after a tap.
    await pause(5000, 5000);
  };

  return {
    isCalm: chance(0.5),
    // Only the disk knows that a part was paid, until its ticket does.
    needsRoom: true,
    setUp: (till) => {
      const { register } = till;
      register.useNoticeStore.subscribe(({ alerts }) => {
        const text = alerts.map((alert) => `${alert.title} ${alert.text}`).join();
        for (const { product } of dishes) {
          const name = productsOf(till).find(({ id }) => id === product)?.name;
          if (name && text.includes(`× ${name}`)) told.add(product);
        }
        if (GIVES_BACK.test(text)) told.add(text);
        for (const { ticketNumber } of till.shop.orders)
          if (text.includes(`auf dem Bon ${ticketNumber} an`)) told.add(ticketNumber ?? '');
      });
      // A save that the service refused is listed until staff have seen to it.
      register.useOfflineQueueStore.subscribe(({ failed }) => {
        for (const { id } of failed) refused.add(id);
        for (const { data } of failed)
          for (const { product } of dishes) if (JSON.stringify(data ?? '').includes(`"${product}"`)) told.add(product);
      });
    },
    // What was paid apart may still have to come off the bill.
    async endDay({ register, shop, pause, signedIn }) {
      await signedIn();
      for (const { id } of shop.orders) while (await register.hasPendingSplitSettle(id)) await pause(1000, 5000);
    },
    live: (till) => serve(till, waiters[0] as Waiter),
    liveBeside: (till) => serve(till, waiters[1] as Waiter),
    check(till) {
      const { shop } = till;
      const orders = shop.orders.filter(({ id }) => !others?.has(id));
      const lost = [...taken.keys()].filter((key) => !shop.answers.has(key) && !refused.has(key));
      if (lost.length) throw new Error(`Money was taken and never booked: ${lost}.`);
      // The register may have ended before anybody heard that a sale was booked.
      const booked = sumOf(orders.flatMap(({ payments }) => payments.map(({ amountCents }) => amountCents)));
      const heard = sumOf([...taken].map(([key, cents]) => (shop.answers.has(key) ? cents : 0)));
      if (heard > booked && !told.size) throw new Error(`${heard} Rappen were taken, and ${booked} are in the books.`);
      const open = orders.filter((each) => each.ticketStatus === 'SAVED' && each.tableNumber && each.items.length);
      for (const ticket of open) {
        const { tableNumber } = ticket;
        const other = open.find((each) => each.tableNumber === tableNumber && each !== ticket);
        const isTold = [ticket, other].some((each) => told.has(each?.ticketNumber ?? ''));
        const place = movedTo.get(ticket.id) ?? tableNumber;
        if (place !== tableNumber) throw new Error(`The bill of table ${place} is back at ${tableNumber}.`);
        if (other && !isTold) throw new Error(`Nobody knows that table ${tableNumber} has two bills.`);
      }
      for (const { product, isOrdered, isOff, isReduced } of dishes) {
        const bills = orders.filter(({ items }) => items.some(({ productId }) => productId === product));
        // Nobody pays what one waiter has cancelled while a guest paid a part of it at the other.
        const open = bills.filter(({ status }) => status !== 'CANCELLED');
        const pieces = (open.length ? open : bills).flatMap(({ items, ticketNumber, orderNumber, ticketStatus }) =>
          items
            .filter(({ productId }) => productId === product)
            .map(({ quantity }) => `${quantity} on ${ticketNumber ?? orderNumber} ${ticketStatus}`),
        );
        // A guest who is paying pays what he was told.
        const unpaid = open.filter(({ ticketStatus }) => ticketStatus === 'SAVED');
        const lines = unpaid.flatMap(({ items }) => items.filter(({ productId }) => productId === product));
        const { basePriceCents = 0 } = productsOf(till).find(({ id }) => id === product) ?? {};
        const isDear = lines.some(({ lineGrossCents }) => lineGrossCents > basePriceCents / 2 + 5);
        if (isReduced && isDear && !told.has(product)) throw new Error(`${product} was to cost half of what it costs.`);
        const isWrong =
          (isOff && unpaid.length > 0) ||
          pieces.length > 1 ||
          (isOrdered && !pieces.length) ||
          pieces.some((each) => !each.startsWith('1 '));
        // Both guests have paid at the same moment, and staff read that one gets his money back.
        const isPaidTwice = open.length === 2 && [...told].some((words) => GIVES_BACK.test(words));
        if (isWrong && !told.has(product) && !isPaidTwice)
          throw new Error(`${product} was ordered: ${isOrdered}, and is there: ${pieces}.`);
      }
    },
  };
}
