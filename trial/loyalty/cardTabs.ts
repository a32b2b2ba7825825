import type { CardTab } from '../../demo/guests/cardTabs.ts';
import { agreeing, sendRefusedAgain } from '../people/cashier.ts';
import { BAR, checkCookedOnce, followShop, KITCHEN, MENU, PATIENCE } from '../people/kitchen.ts';
import { several, sumOf } from '../people/sale.ts';
import { type Dish, parkDishes, readAlerts, takeBillMoney } from '../people/waiter.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Guest {
  tab: CardTab;
  /** Each is ordered at one of the registers. */
  dishes: (Dish & { at: number })[];
}

const hasArrived = ({ shop }: Till, { note }: Dish): boolean =>
  shop.orders.some(({ items }) => items.some((item) => item.note === note));

const isWaiting = ({ register }: Till, { note }: Dish): boolean => {
  const { queue, failed } = register.useOfflineQueueStore.getState();
  return [...queue, ...failed].some(({ data }) => JSON.stringify(data ?? '').includes(note));
};

/** Makes the bill of a card and takes cash for it. */
async function settle(till: Till, { tab }: Guest): Promise<void> {
  const { register } = till;
  let isInCart = false;
  const visit = register.createTabsVisit(register.createCardScan(), () => {
    isInCart = true;
  });
  const leave = visit.cards.open();
  await visit.cards.load();
  const found = visit.cards.store.getState().list.find(({ id }) => id === tab.id);
  if (found) await agreeing(till, visit.bill(found));
  leave();
  if (isInCart && !register.useCartStore.getState().getSettleBlockReason()) await takeBillMoney(till);
  register.useCartStore.getState().clearCart();
}

/**
 * Guests order on their cards at two registers, and pay in the end at whichever is free, or at both at once. Each dish is
 * paid once, and the kitchen hears of none a second time.
 */
export function cardTabs(world: World): Story {
  const guests = several(world, 1, 2, (): Guest => {
    const id = `tab-${world.between(1, 1e9)}`;
    const about = {
      cardUid: id,
      firstName: 'Noah',
      lastName: 'Wüthrich',
      openedAt: new Date(world.now()).toISOString(),
    };
    const dishes = several(world, 1, 4, () => ({
      at: world.between(1, 2),
      product: MENU[world.between(0, MENU.length - 1)] ?? '',
      note: `Gast ${world.between(1, 1e9)}`,
    }));
    return { tab: { id, ...about }, dishes };
  });

  /** What is to be done for a guest at this register. */
  async function serve(till: Till, guest: Guest, here: number): Promise<void> {
    const { tab, dishes } = guest;
    const missing = dishes.filter((dish) => !hasArrived(till, dish));
    const next = missing.find((dish) => dish.at === here && !isWaiting(till, dish));
    if (next) {
      till.register.useCartStore.getState().clearCart();
      // Another guest's order of the same may wait here.
      await agreeing(till, parkDishes(till, '', [next], { customerCardTabId: tab.id, customerName: 'Noah Wüthrich' }));
      await till.pause(...PATIENCE);
    } else if (missing.every(({ at }) => at === here)) await settle(till, guest);
  }

  const work = (here: number) => async (till: Till) => {
    const { shop, register, pause, signedIn } = till;
    for (const { tab } of guests) if (!shop.cardTabs.some(({ id }) => id === tab.id)) shop.cardTabs.push(tab);
    await register.useOfflineQueueStore.getState().load();
    while (guests.some(({ tab }) => !tab.closed))
      for (const guest of guests) {
        await pause(1000, 30000);
        await signedIn();
        readAlerts(till);
        await sendRefusedAgain(till);
        if (!guest.tab.closed) await serve(till, guest, here);
      }
  };

  return {
    needsRoom: true,
    setUp(till) {
      till.register.usePrinterStore.setState({ printers: [KITCHEN, BAR] });
      followShop(till, {});
    },
    live: work(1),
    liveBeside: work(2),
    check({ shop, printers }) {
      for (const { tab, dishes } of guests) {
        const bills = shop.orders.filter(
          ({ customerCardTabId, status }) => customerCardTabId === tab.id && status !== 'CANCELLED',
        );
        const paid = bills.flatMap(({ items }) => items.map(({ note }) => note)).sort();
        const money = sumOf(bills.flatMap(({ payments }) => payments.map(({ amountCents }) => amountCents)));
        const due = sumOf(bills.map(({ totalCents }) => totalCents));
        if (
          paid.join() !==
            dishes
              .map(({ note }) => note)
              .sort()
              .join() ||
          money !== due
        )
          throw new Error(`${dishes.length} dishes, and ${paid.length} were paid: ${money} of ${due}.`);
      }
      // What was ordered without a line to the service, staff have told the kitchen.
      checkCookedOnce(
        printers,
        guests.flatMap(({ dishes }) => dishes.map((dish) => ({ ...dish, isTold: true }))),
      );
    },
  };
}
