import { orderArrives } from '../../demo/arrivals.ts';
import { cashInDrawer } from '../../demo/sales/cash.ts';
import { EARLIER_MONEY_KEY, OPEN_SPLIT_LEGS_KEY } from '../../src/cart/collected/openSplitLegs.ts';
import {
  addToCart,
  dropChangedTicket,
  loadTicket,
  printReceipt,
  questionAt,
  sendRefusedAgain,
  takeMoney,
} from '../people/cashier.ts';
import { bringBeer, lockFromOutside, payElsewhere, saveElsewhere } from '../people/elsewhere.ts';
import {
  BEER,
  bookedAs,
  checkBooked,
  moneyOf,
  piecesIn,
  piecesOf,
  planSale,
  type Sale,
  several,
  sumOf,
} from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** One try, from the goods to the receipt. */
async function sell(sale: Sale, till: Till): Promise<void> {
  const { register, shop, signedIn, pause, world } = till;
  const cart = register.useCartStore.getState;
  await signedIn();
  await sendRefusedAgain(till);
  if (sale.ordered)
    sale.orderId ??= sale.isOnline
      ? orderArrives(shop, { paymentMethod: 'at_store' }, sale.ordered).id
      : saveElsewhere(shop, sale.ordered).id;
  const isLoadedNow = !cart().items.length;
  if (isLoadedNow) {
    if (sale.orderId && !(await loadTicket(till, sale.orderId))) return pause(2000, 40000);
    // What was saved on the ticket before the register died is there.
    const isNew = piecesOf(cart().loadedTicketItems ?? []) === piecesIn(sale.ordered);
    if (isNew && !sale.isOnline) addToCart(till, sale.goods);
  }
  if (cart().getSettleBlockReason() === 'already_paid') {
    if (!isLoadedNow) throw new Error('A payment that was booked is taken for one too many.');
    // The answer to the payment got lost with the register, but the order tells.
    sale.doneAt = world.now();
    cart().clearCart();
    return;
  }
  cart().setTipCents(sale.tipCents);
  if (sale.getsBeer && world.chance(0.5)) bringBeer(sale, till);
  if (sale.paysElsewhere === 'before') payElsewhere(sale, till);
  sale.troublesBefore ??= till.network.troubles;
  await takeMoney(
    till,
    sale.parts,
    (key) => {
      sale.keys.add(key);
      if (sale.paysElsewhere === 'meanwhile') payElsewhere(sale, till);
    },
    (orderId, info) => {
      sale.doneAt = world.now();
      // After a try without clear answer nobody can tell two payments apart that are just the same.
      if (!info.sold.queuedAs && till.network.troubles === sale.troublesBefore) sale.isConfirmed = true;
      register.handlePaymentSuccess(orderId, info);
    },
  );
  if (dropChangedTicket(till)) {
    if (!sale.beers && !sale.paidElsewhere) throw new Error('Nobody else has changed the ticket.');
    // The guest has paid once, and gets back what was taken here.
    if (sale.paidElsewhere) sale.doneAt = world.now();
    return;
  }
  if (sale.doneAt) await printReceipt(till);
  else await pause(2000, 40000);
}

/** After a start: whether the interrupted sale is booked, and whether the register asks about its money if it is not. */
async function findInterrupted(sales: Sale[], till: Till): Promise<void> {
  const { register, shop, disk, host, network, world } = till;
  const [earlier] = JSON.parse(disk.get(EARLIER_MONEY_KEY) ?? '[]');
  const keptLegs = disk.get(OPEN_SPLIT_LEGS_KEY) ?? (earlier && JSON.stringify(earlier));
  const { troubles } = network;
  await register.offerInterruptedLegs();
  const question = questionAt(till);
  const interrupted = sales.find(({ doneAt }) => !doneAt);
  if (interrupted && (bookedAs(shop, interrupted).length > 0 || [...interrupted.keys].some(register.isWaiting)))
    interrupted.doneAt = world.now();

  // While the disk failed, money of an earlier sale may have stayed there.
  const { savedAt } = JSON.parse(keptLegs ?? '{}');
  const paidWithIt = sales.find(({ doneAt = 0 }) => doneAt >= Date.parse(savedAt));
  const isOpen = !!keptLegs && !paidWithIt;
  // The order tells whether it is paid, when it can be asked. Money for what was paid elsewhere is nobody's.
  const isUnheard = host.isAway || network.troubles > troubles;
  const maybeAsked = (paidWithIt && isUnheard) || paidWithIt?.paidElsewhere;
  if (!!question !== isOpen && !maybeAsked)
    throw new Error(`${question ? 'Asked' : 'Did not ask'} for ${keptLegs}, which is ${isOpen ? 'not ' : ''}booked.`);
  if (!question) return;
  register.pressAlertButton(question.id, question.buttons.at(isOpen ? -1 : 0));
  const sure = questionAt(till);
  if (sure) register.pressAlertButton(sure.id, sure.buttons.at(-1));
}

/**
 * Guests buy, tip and pay, many of them in several parts, some what is on a ticket. Whatever happens between the tap on
 * the pay key and the receipt, their money is in the books once, or the register asks what became of it.
 */
export function wholeSales(world: World): Story {
  const sales = several(world, 2, 5, () => planSale(world));
  let atFirst: { numbers: number; cashCents: number } | undefined;

  return {
    async live(till) {
      const { shop, register, signedIn, pause } = till;
      atFirst ??= { numbers: shop.orders.length, cashCents: cashInDrawer(shop) };
      const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'till', isReceiptPrinter: true };
      register.usePrinterStore.setState({ printers: [printer] });
      await signedIn();
      await findInterrupted(sales, till);
      for (const sale of sales)
        while (!sale.doneAt) {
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
      const cash = sales.map(({ parts, tipCents, paidElsewhere }, at) => {
        const { totalCents = 0 } = orders[at] ?? {};
        return paidElsewhere ? totalCents : moneyOf(parts, totalCents + tipCents)['pay-cash'];
      });
      const inDrawer = cash.reduce((sum, cents) => sum + cents, atFirst?.cashCents ?? 0);
      if (inDrawer !== cashInDrawer(shop))
        throw new Error(`The drawer holds ${inDrawer}, the books say ${cashInDrawer(shop)}.`);
    },
  };
}
