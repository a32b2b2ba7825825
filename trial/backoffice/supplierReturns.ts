import { changeTrade } from '../../demo/changeTrade.ts';
import { fillStock } from '../../demo/stock/firstStock.ts';
import { readStockItems, stockKey } from '../../src/backoffice/stock/stockItem.ts';
import { agreeing } from '../people/cashier.ts';
import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** By then whatever was sent has reached the service. */
const SURELY_ARRIVED_MS = 90_000;

const GOODS = ['creolen', 'uhrenarmband-braun', 'schmucketui'];

/**
 * Faulty goods go back to their supplier, from two registers. Somebody presses again as long as nobody says what became of
 * it, and after a restart looks into the list first: each return is booked once, and the stock falls by what was sent.
 */
export function supplierReturns(world: World): Story {
  let sent = 0;
  const planned = several(world, 1, 4, () => ({
    notes: `Sendung ${++sent}`,
    productId: GOODS[world.between(0, GOODS.length - 1)] ?? '',
    pieces: world.between(1, 2),
    isBeside: world.chance(0.4),
  }));
  const before: Record<string, number> = {};

  /** Whether the list has it, as soon as it can be loaded. */
  async function isBooked({ register, pause, signedIn }: Till, notes: string): Promise<boolean> {
    for (;;) {
      await signedIn();
      const { returns } = register.createInventoryVisit();
      await returns.openHistory();
      const { items } = returns.history.getState();
      if (items) return items.some((each) => each.notes === notes);
      await pause(1000, 10000);
    }
  }

  async function sendBack(till: Till, { notes, productId, pieces }: (typeof planned)[number]): Promise<void> {
    const { returns } = till.register.createInventoryVisit();
    returns.openForm();
    const number = returns.store.getState().form;
    const form = till.register.createReturnForm();
    const [item] = readStockItems({ items: [{ productId }] });
    for (let piece = 0; item && piece < pieces; piece += 1) form.add(item);
    form.typeSupplier('Etui & Co.');
    form.changeNotes(notes);
    const book = () => form.submit(returns.onReturnBooked(number), returns.onStockChanged);
    while (returns.store.getState().form) {
      await till.signedIn();
      await agreeing(till, Promise.all([book(), world.chance(0.3) && book()]));
      if (item) form.more(stockKey(item)); // counts only while nothing is open
      if (item) form.less(stockKey(item));
      await till.pause(500, 20000);
    }
  }

  async function send(till: Till, fromSecond: boolean): Promise<void> {
    await till.pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
    for (const each of planned)
      if (each.isBeside === fromSecond && !(await isBooked(till, each.notes))) await sendBack(till, each);
  }

  return {
    setUp({ shop }) {
      if (shop.stock.length) return;
      changeTrade(shop);
      fillStock(shop);
      for (const { productId, quantity } of shop.stock) before[productId] = quantity;
    },

    live: (till) => send(till, false),
    liveBeside: (till) => send(till, true),

    check({ shop }) {
      for (const { notes } of planned) {
        const times = shop.supplierReturns.filter((each) => each.notes === notes).length;
        if (times !== 1) throw new Error(`${notes} was booked ${times} times.`);
      }
      for (const id of GOODS) {
        const gone = planned.reduce((sum, { productId, pieces }) => sum + (productId === id ? pieces : 0), 0);
        const left = shop.stock.find(({ productId }) => productId === id)?.quantity;
        if (left !== (before[id] ?? 0) - gone)
          throw new Error(`${left} ${id} are left of ${before[id]}, less ${gone}.`);
      }
    },
  };
}
