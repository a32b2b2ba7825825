import type { Order } from '../../demo/sales/orderRecord.ts';
import type { TableRecord } from '../../src/tables/tableRecord.ts';
import { agreeing, takeCash, turnToGuest } from '../people/cashier.ts';
import { several, sumOf } from '../people/sale.ts';
import { checkPaidOnce, moveGuests, type TablesVisit } from '../people/waiter.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** Guests who order one dish after the other. Each dish has a note of its own, by which it is found again. */
interface Party {
  dishes: string[];
  isServed?: true;
}

const isOpen = ({ ticketStatus }: Order) => ticketStatus === 'SAVED';

const ordersWith = ({ shop }: Till, notes: readonly string[]): Order[] =>
  shop.orders.filter(({ items }) => items.some(({ note }) => notes.includes(note ?? '')));

/**
 * Parties sit down, order, move with all or some of their dishes, and pay. Whatever happens to the register, each dish is
 * paid once, or staff read what to give back: a dish may move although the service gave no answer, while its guest pays.
 */
export function movingParties(world: World): Story {
  const parties = several(world, 1, 1, (): Party => {
    const guest = world.between(1, 1e9);
    return { dishes: several(world, 1, 3, () => '').map((_, at) => `${guest}-${at}`) };
  });

  /** What staff have read of money that a guest gets back. */
  const told = new Set<string>();

  const anyOf = <Thing>(things: readonly Thing[]): Thing | undefined => things[world.between(0, things.length - 1)];

  /** Orders a dish that neither the service nor the register knows of, at a free table or for an open ticket. */
  const order = async (till: Till, visit: Visit, note: string, table: TableRecord | undefined): Promise<void> => {
    const { register, shop } = till;
    const cart = register.useCartStore.getState;
    const place = table ?? anyOf(visit.tables().filter(({ status }) => status === 'free'));
    if (!place) return;
    let isAtSelling = false;
    const toSelling = () => {
      isAtSelling = true;
    };
    if (table) await agreeing(till, register.handleTableCheckout(table, visit.tablesVisit, toSelling));
    else register.handleTablePress(place, visit.tablesVisit, toSelling);
    const product = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'tagessuppe');
    if (!isAtSelling || !product) return;
    cart().addItem(product, { variant: product.variants[0], fromCatalogue: true, note });
    // Restless hands.
    await Promise.all([register.handleSaveAsTicket(), register.handleSaveAsTicket()]);
    cart().clearCart();
  };

  const pay = async (till: Till, { tablesVisit }: Visit, table: TableRecord): Promise<void> => {
    const { register } = till;
    let isAtSelling = false;
    const toSelling = () => {
      isAtSelling = true;
    };
    await agreeing(till, register.handleTableCheckout(table, tablesVisit, toSelling));
    if (!isAtSelling) return;
    await takeCash(till);
  };

  return {
    setUp: ({ register }) =>
      register.useNoticeStore.subscribe(({ alerts }) => {
        for (const { title, text } of alerts) if (text.includes('zurückgeben')) told.add(`${title} ${text}`);
      }),
    async live(till) {
      const { register } = till;
      await register.useOfflineQueueStore.getState().load();
      const tablesVisit = register.createTablesVisit();
      const visit = { tablesVisit, tables: () => register.useTableListStore.getState().tables };
      for (const party of parties)
        while (!party.isServed) {
          if (!(await turnToGuest(till))) continue;
          const orders = ordersWith(till, party.dishes);
          const missing = party.dishes.find(
            (note) => !orders.some(({ items }) => items.some((item) => item.note === note)),
          );
          const leave = tablesVisit.open();
          await tablesVisit.reload();
          const open = orders.filter(isOpen);
          const table = visit.tables().find(({ orderId }) => open.some(({ id }) => id === orderId));
          if (missing) await order(till, visit, missing, world.chance(0.6) ? table : undefined);
          else if (!open.length) party.isServed = true;
          else if (table?.canServe === false) await register.useAuthStore.getState().logout();
          else if (table) await (world.chance(0.4) ? moveGuests(till, tablesVisit, table) : pay(till, visit, table));
          leave();
        }
    },

    check: ({ shop }) =>
      checkPaidOnce(
        shop,
        parties.flatMap(({ dishes }) => dishes),
        sumOf(
          [...told].flatMap((words) => [...words.matchAll(/(\d+)× Tagessuppe/g)].map(([, units]) => Number(units))),
        ),
      ),
  };
}

interface Visit {
  tablesVisit: TablesVisit;
  tables: () => readonly TableRecord[];
}
