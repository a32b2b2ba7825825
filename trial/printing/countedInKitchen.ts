import type { Order } from '../../demo/sales/orderRecord.ts';
import { amidTroubles, BAR, checkCookedAsBooked, followShop, KITCHEN, printWhatIsOwed } from '../people/kitchen.ts';
import { readAlerts } from '../people/waiter.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

const DISHES = { espresso: 'Espresso', tagessuppe: 'Tagessuppe', tee: 'Tee' };

const EVENING_MS = 1_800_000;

/**
 * The kitchen of a table that several people serve at once: in the end it has made as many of each dish as are in the books,
 * and not one that was taken off again.
 */
export function countedInKitchen(world: World): Story {
  const closesAt = world.now() + EVENING_MS;
  let before: Set<string> | undefined;
  const untilClosed = async ({ register, pause, signedIn }: Till) => {
    await signedIn();
    await pause(10_000, 10_000);
    // From now on it knows what it has missed.
    await register.fetchAndCheckOrders();
    while (world.now() < closesAt) await pause(10_000, 10_000);
  };
  return {
    needsRoom: true,
    setUp(till, number) {
      // Or what the second register parks comes twice.
      if (till.shop.habits.namesDevice === 'never') till.shop.habits.namesDevice = 'always';
      before ??= new Set(till.shop.orders.map(({ id }) => id));
      till.register.usePrinterStore.setState({ printers: [KITCHEN, BAR] });
      followShop(till, { isForOthers: number === 1 });
    },
    // The first register prints for the handheld as long as anybody orders.
    live: (till) => amidTroubles(till, untilClosed(till)),
    endDay: (till) => printWhatIsOwed(till, () => void readAlerts(till)),
    check({ shop, printers }) {
      const isCounted = ({ id, status }: Order) => !before?.has(id) && status !== 'CANCELLED';
      const lines = shop.orders.filter(isCounted).flatMap(({ items }) => items);
      for (const [productId, dish] of Object.entries(DISHES)) {
        const booked = lines.reduce((sum, line) => sum + (line.productId === productId ? line.quantity : 0), 0);
        checkCookedAsBooked(printers, dish, { booked });
      }
    },
  };
}
