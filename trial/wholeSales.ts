import { cashInDrawer } from '../demo/sales/cash.ts';
import type { Order } from '../demo/sales/orderRecord.ts';
import { saveTicket } from '../demo/sales/tickets.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import type { Shop } from '../demo/shop.ts';
import { OPEN_SPLIT_LEGS_KEY } from '../src/payment/openSplitLegs.ts';
import { addToCart, loadTicket, moneyOf, type Part, printReceipt, takeMoney } from './cashier.ts';
import type { Story, Till } from './trial.ts';
import type { World } from './world.ts';

interface Sale {
  goods: string[];
  tipCents: number;
  /** Nothing when all is paid at once, in cash. */
  parts: Part[];
  /** What was ordered before, on a ticket. */
  ordered: Record<string, number> | undefined;
  ticketId?: string;
  /** Of all bookings that were tried. */
  keys: Set<string>;
  isDone: boolean;
}

/** What the books have of a sale. */
const bookedAs = ({ orders }: Shop, { keys, ticketId }: Sale): Order[] =>
  orders.filter(({ id, clientId = '', ticketStatus }) =>
    ticketId ? id === ticketId && ticketStatus === 'PAID' : keys.has(clientId),
  );

const sumOf = (numbers: number[]): number => numbers.reduce((sum, number) => sum + number, 0);
const piecesIn = (ordered: Sale['ordered']): number => sumOf(Object.values(ordered ?? {}));

function orderOnTicket(shop: Shop, ordered: Record<string, number>): string {
  const [staff] = shop.staff;
  if (!staff) throw new Error('Nobody works here.');
  const { items } = sampleSale(shop, ordered, { fulfillmentType: 'DINE_IN' });
  return saveTicket(shop, { staff, device: '', replay: false }, { items, fulfillmentType: 'DINE_IN' }).id;
}

/** One try, from the goods to the receipt. */
async function sell(sale: Sale, till: Till): Promise<void> {
  const { register, shop, signedIn, pause } = till;
  const cart = register.useCartStore.getState;
  await signedIn();
  if (sale.ordered) sale.ticketId ??= orderOnTicket(shop, sale.ordered);
  if (!cart().items.length) {
    if (sale.ticketId && !(await loadTicket(till, sale.ticketId))) return pause(2000, 40000);
    // What was saved on the ticket before the register died is there.
    if (cart().getItemCount() === piecesIn(sale.ordered)) addToCart(till, sale.goods);
  }
  cart().setTipCents(sale.tipCents);
  await takeMoney(
    till,
    sale.parts,
    (key) => sale.keys.add(key),
    (orderId, info) => {
      sale.isDone = true;
      register.handlePaymentSuccess(orderId, info);
    },
  );
  if (register.useNoticeStore.getState().alerts.some(({ title }) => title === 'Bon auf anderem Gerät geändert'))
    throw new Error('The register takes its own change of a ticket for somebody else’s.');
  if (sale.isDone) await printReceipt(till);
  else await pause(2000, 40000);
}

/** After a start: whether the interrupted sale is booked, and whether the register asks about its money if it is not. */
async function findInterrupted(sale: Sale | undefined, { register, shop, disk }: Till): Promise<void> {
  const keptLegs = disk.get(OPEN_SPLIT_LEGS_KEY);
  await register.offerInterruptedLegs();
  const [question] = register.useNoticeStore.getState().alerts;
  const isBooked = !!sale && (bookedAs(shop, sale).length > 0 || [...sale.keys].some(register.isWaiting));
  if (sale) sale.isDone = isBooked;
  if (!!question !== (!!keptLegs && !isBooked))
    throw new Error(
      `${question ? 'Asked' : 'Did not ask'} for ${keptLegs}; the sale is ${isBooked ? '' : 'not '}booked.`,
    );
  if (question) register.pressAlertButton(question.id, question.buttons.at(-1));
}

function checkBooked(shop: Shop, sale: Sale): void {
  const { keys, goods, ordered, parts, tipCents } = sale;
  const [order, ...more] = bookedAs(shop, sale);
  if (!order || more.length) throw new Error(`${[...keys]} is ${order ? more.length + 1 : 0} times in the books.`);
  const byWay = (way: string) =>
    sumOf(
      order.payments
        .filter(({ paymentTypeId }) => paymentTypeId === way)
        .map((payment) => payment.amountCents + payment.tipCents),
    );
  const booked = {
    pieces: sumOf(order.items.map(({ quantity }) => quantity)),
    tipCents: order.tipCents,
    money: { 'pay-cash': byWay('pay-cash'), 'pay-card': byWay('pay-card') },
  };
  const sold = {
    pieces: goods.length + piecesIn(ordered),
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
  const sales = several(
    2,
    5,
    (): Sale => ({
      goods: several(1, 4, () => pick(['espresso', 'weggli', 'ruchbrot', 'butterzopf', 'tee'])),
      tipCents: chance(0.4) ? between(1, 60) * 10 : 0,
      parts: several(0, 3, () => ({ way: pick(['pay-cash', 'pay-card']), cents: between(1, 120) * 5 })),
      ordered: chance(0.3) ? { tagessuppe: 1, mineralwasser: 2 } : undefined,
      keys: new Set(),
      isDone: false,
    }),
  );
  let atFirst: { numbers: number; cashCents: number } | undefined;

  return {
    async live(till) {
      const { shop, register, signedIn, pause, world } = till;
      atFirst ??= { numbers: shop.orders.length, cashCents: cashInDrawer(shop) };
      const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'printer', isReceiptPrinter: true };
      register.usePrinterStore.setState({ printers: [printer] });
      await signedIn();
      const interrupted = sales.find(({ isDone }) => !isDone);
      await findInterrupted(interrupted, till);
      for (const sale of sales)
        while (!sale.isDone) {
          await pause(0, 60000);
          world.note(`sells ${sale.goods} with ${sale.parts.length} parts${sale.ordered ? ' and a ticket' : ''}`);
          await sell(sale, till);
        }
    },

    check({ shop }) {
      for (const sale of sales) checkBooked(shop, sale);
      const numbers = new Set(shop.orders.map(({ orderNumber }) => orderNumber));
      if (numbers.size !== shop.orders.length) throw new Error('A number was given twice.');
      if (atFirst && numbers.size !== atFirst.numbers + sales.length)
        throw new Error(`${numbers.size - atFirst.numbers} bookings of ${sales.length} sales.`);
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
