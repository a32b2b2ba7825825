import { orderArrives } from '../demo/arrivals.ts';
import { cashInDrawer } from '../demo/sales/cash.ts';
import type { Order } from '../demo/sales/orderRecord.ts';
import { saveTicket } from '../demo/sales/tickets.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import type { Shop } from '../demo/shop.ts';
import { OPEN_SPLIT_LEGS_KEY } from '../src/payment/collected/openSplitLegs.ts';
import {
  addToCart,
  dropChangedTicket,
  loadTicket,
  moneyOf,
  type Part,
  printReceipt,
  sendRefusedAgain,
  takeMoney,
} from './cashier.ts';
import type { Story, Till } from './trial.ts';
import type { World } from './world.ts';

const BEER = 'lagerbier';

interface Sale {
  goods: string[];
  tipCents: number;
  /** Nothing when all is paid at once, in cash. */
  parts: Part[];
  /** What was ordered before: on a ticket, or online. */
  ordered: Record<string, number> | undefined;
  isOnline: boolean;
  /** A colleague with another register brings a beer to the table while the guest pays. */
  getsBeer: boolean;
  beers: number;
  orderId?: string;
  /** Of all bookings that were tried. */
  keys: Set<string>;
  isDone: boolean;
}

/** What the books have of a sale. */
const bookedAs = ({ orders }: Shop, { keys, orderId }: Sale): Order[] =>
  orders.filter(({ id, clientId = '', paymentStatus }) =>
    orderId ? id === orderId && paymentStatus === 'BEZAHLT' : keys.has(clientId),
  );

const sumOf = (numbers: number[]): number => numbers.reduce((sum, number) => sum + number, 0);
const piecesIn = (ordered: Sale['ordered']): number => sumOf(Object.values(ordered ?? {}));

type Line = Pick<Order['items'][number], 'productId'> & { quantity?: number | undefined };

const piecesOf = (items: Line[], isCounted = (id: unknown) => id !== BEER): number =>
  sumOf(items.filter(({ productId }) => isCounted(productId)).map(({ quantity = 1 }) => quantity));

/** What another register does to the shop's tickets. */
function saveElsewhere(shop: Shop, goods: Record<string, number>, ticket?: Order): Order {
  const [staff] = shop.staff;
  if (!staff) throw new Error('Nobody works here.');
  const { items = [] } = sampleSale(shop, goods, { fulfillmentType: 'DINE_IN' });
  const before = ticket?.items.map((line) => ({ ...line, lineSubtotalCents: line.lineGrossCents })) ?? [];
  const caller = { staff, device: 'elsewhere', replay: true };
  const body = { orderId: ticket?.id, items: [...before, ...items], fulfillmentType: 'DINE_IN' };
  return Object.assign(saveTicket(shop, caller, body), { savedByDevice: caller.device });
}

function bringBeer(sale: Sale, { shop, world }: Till): void {
  const ticket = shop.orders.find(({ id, ticketStatus }) => id === sale.orderId && ticketStatus === 'SAVED');
  if (!ticket) return;
  world.note('somebody brings a beer');
  sale.beers += 1;
  saveElsewhere(shop, { [BEER]: 1 }, ticket);
}

/** One try, from the goods to the receipt. */
async function sell(sale: Sale, till: Till): Promise<void> {
  const { register, shop, signedIn, pause } = till;
  const cart = register.useCartStore.getState;
  await signedIn();
  await sendRefusedAgain(till);
  if (sale.ordered)
    sale.orderId ??= sale.isOnline
      ? orderArrives(shop, { paymentMethod: 'at_store' }, sale.ordered).id
      : saveElsewhere(shop, sale.ordered).id;
  if (!cart().items.length) {
    if (sale.orderId && !(await loadTicket(till, sale.orderId))) return pause(2000, 40000);
    // What was saved on the ticket before the register died is there.
    const isNew = piecesOf(cart().loadedTicketItems ?? []) === piecesIn(sale.ordered);
    if (isNew && !sale.isOnline) addToCart(till, sale.goods);
  }
  if (cart().getSettleBlockReason() === 'already_paid') {
    // The answer to the payment got lost, but the order tells.
    sale.isDone = true;
    cart().clearCart();
    return;
  }
  cart().setTipCents(sale.tipCents);
  if (sale.getsBeer && till.world.chance(0.5)) bringBeer(sale, till);
  await takeMoney(
    till,
    sale.parts,
    (key) => sale.keys.add(key),
    (orderId, info) => {
      sale.isDone = true;
      register.handlePaymentSuccess(orderId, info);
    },
  );
  if (dropChangedTicket(till) && !sale.beers) throw new Error('Nobody else has changed the ticket.');
  if (sale.isDone) await printReceipt(till);
  else await pause(2000, 40000);
}

/** After a start: whether the interrupted sale is booked, and whether the register asks about its money if it is not. */
async function findInterrupted(sales: Sale[], { register, shop, disk }: Till): Promise<void> {
  const keptLegs = disk.get(OPEN_SPLIT_LEGS_KEY);
  await register.offerInterruptedLegs();
  const question = register.useNoticeStore.getState().alerts.find(({ dismissable }) => !dismissable);
  const isBooked = (sale: Sale) => bookedAs(shop, sale).length > 0 || [...sale.keys].some(register.isWaiting);
  const interrupted = sales.find(({ isDone }) => !isDone);
  if (interrupted) interrupted.isDone = isBooked(interrupted);
  // While the disk failed, money of an earlier sale may have stayed there.
  const { bookingKey } = JSON.parse(keptLegs ?? '{}');
  const paidWithIt = sales.find(({ keys }) => keys.has(bookingKey)) ?? interrupted;
  const isOpen = !!keptLegs && !(paidWithIt && isBooked(paidWithIt));
  // Of an online order nothing is kept: it tells itself whether it is paid.
  if (!!question !== isOpen && !paidWithIt?.isOnline)
    throw new Error(`${question ? 'Asked' : 'Did not ask'} for ${keptLegs}, which is ${isOpen ? 'not ' : ''}booked.`);
  if (!question) return;
  register.pressAlertButton(question.id, question.buttons.at(isOpen ? -1 : 0));
  const sure = register.useNoticeStore.getState().alerts.find(({ dismissable }) => !dismissable);
  if (sure) register.pressAlertButton(sure.id, sure.buttons.at(-1));
}

/** Somebody closes the day in the back office, or takes a pause there, and thinks better of it. */
function lockFromOutside({ shop, world }: Till): void {
  Object.assign(shop.lock, { locked: true, lockReason: world.chance(0.5) ? 'DAY_CLOSE' : 'PAUSE' });
  world.note(`the register is locked: ${shop.lock.lockReason}`);
  world.after(world.between(0, 900000), () => Object.assign(shop.lock, { locked: false, lockReason: null }));
}

function checkBooked(shop: Shop, sale: Sale): void {
  const { keys, goods, ordered, isOnline, parts, tipCents } = sale;
  const [order, ...more] = bookedAs(shop, sale);
  if (!order || more.length) throw new Error(`${[...keys]} is ${order ? more.length + 1 : 0} times in the books.`);
  const byWay = (way: string) =>
    sumOf(
      order.payments
        .filter(({ paymentTypeId }) => paymentTypeId === way)
        .map((payment) => payment.amountCents + payment.tipCents),
    );
  const booked = {
    pieces: piecesOf(order.items),
    tipCents: order.tipCents,
    money: { 'pay-cash': byWay('pay-cash'), 'pay-card': byWay('pay-card') },
  };
  const sold = {
    pieces: (isOnline ? 0 : goods.length) + piecesIn(ordered),
    tipCents,
    money: moneyOf(parts, order.totalCents + tipCents),
  };
  if (JSON.stringify(booked) !== JSON.stringify(sold))
    throw new Error(`${order.orderNumber} is ${JSON.stringify(booked)}, and was ${JSON.stringify(sold)}.`);
}

/**
 * Guests buy, tip and pay, many of them in several parts, some what is on a ticket. Whatever happens between the tap on
 * the pay key and the receipt, their money is in the books once, or the register asks what became of it.
 */
export function wholeSales({ between, chance }: World): Story {
  const pick = <Choice>(choices: Choice[]): Choice => choices[between(0, choices.length - 1)] as Choice;
  const several = <Thing>(least: number, most: number, make: () => Thing): Thing[] =>
    Array.from({ length: between(least, most) }, make);
  const sales = several(2, 5, (): Sale => {
    const ordered = chance(0.4) ? { tagessuppe: 1, mineralwasser: 2 } : undefined;
    return {
      goods: several(1, 4, () => pick(['espresso', 'weggli', 'ruchbrot', 'butterzopf', 'tee'])),
      tipCents: chance(0.4) ? between(1, 60) * 10 : 0,
      parts: several(0, 3, () => ({ way: pick(['pay-cash', 'pay-card']), cents: between(1, 120) * 5 })),
      ordered,
      isOnline: !!ordered && chance(0.3),
      getsBeer: chance(0.3),
      beers: 0,
      keys: new Set(),
      isDone: false,
    };
  });
  let atFirst: { numbers: number; cashCents: number } | undefined;

  return {
    async live(till) {
      const { shop, register, signedIn, pause, world } = till;
      atFirst ??= { numbers: shop.orders.length, cashCents: cashInDrawer(shop) };
      const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'printer', isReceiptPrinter: true };
      register.usePrinterStore.setState({ printers: [printer] });
      await signedIn();
      await findInterrupted(sales, till);
      for (const sale of sales)
        while (!sale.isDone) {
          await pause(0, 60000);
          if (world.chance(0.1)) lockFromOutside(till);
          world.note(`sells ${sale.goods} with ${sale.parts.length} parts${sale.ordered ? ' and a ticket' : ''}`);
          await sell(sale, till);
        }
    },

    check({ shop }) {
      for (const sale of sales) checkBooked(shop, sale);
      const numbers = new Set(shop.orders.map(({ orderNumber }) => orderNumber));
      if (numbers.size !== shop.orders.length) throw new Error('A number was given twice.');
      // What a guest did not pay for, since it came to the table meanwhile, has a ticket of its own.
      const since = shop.orders.slice(atFirst?.numbers).filter(({ items }) => piecesOf(items) > 0);
      if (since.length !== sales.length) throw new Error(`${since.length} bookings of ${sales.length} sales.`);
      const beers = piecesOf(
        shop.orders.slice(atFirst?.numbers).flatMap(({ items }) => items),
        (id) => id === BEER,
      );
      const brought = sumOf(sales.map((sale) => sale.beers));
      if (beers !== brought) throw new Error(`${beers} beers are on the tickets, and ${brought} were brought.`);
      const orders = sales.flatMap((sale) => bookedAs(shop, sale));
      const cash = sales.map(
        ({ parts, tipCents }, at) => moneyOf(parts, (orders[at]?.totalCents ?? 0) + tipCents)['pay-cash'],
      );
      const inDrawer = cash.reduce((sum, cents) => sum + cents, atFirst?.cashCents ?? 0);
      if (inDrawer !== cashInDrawer(shop))
        throw new Error(`The drawer holds ${inDrawer}, the books say ${cashInDrawer(shop)}.`);
    },
  };
}
