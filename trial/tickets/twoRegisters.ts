import type { OrderRecord } from '../../src/service/orders/orderRecord.ts';
import { addToCart, dropChangedTicket, sendRefusedAgain, takeMoney } from '../people/cashier.ts';
import { saveElsewhere } from '../people/elsewhere.ts';
import { bookedAs, checkBooked, planSale, type Sale, several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Table {
  sale: Sale;
  isOpenHere: boolean;
  isOpenBeside: boolean;
}

/** Takes cash for what is in the cart; what the register then offers, nobody wants. */
const pay = (till: Till, sale: Sale): Promise<void> =>
  takeMoney(
    till,
    [],
    (key) => sale.keys.add(key),
    (orderId, info) => {
      sale.doneAt = till.world.now();
      till.register.handlePaymentSuccess(orderId, info);
      till.register.handleReceiptDone();
    },
  );

/** Money may have been taken although the register died before it said so; nobody asks a guest for it again. */
const isTaken = ({ register, shop }: Till, sale: Sale): boolean =>
  !!sale.doneAt || bookedAs(shop, sale).length > 0 || [...sale.keys].some(register.isWaiting);

/**
 * The bill of a table lies open at both registers. One takes the money, the other sees that it is paid; meanwhile it
 * sells at the counter. Each sale is in the books once, whatever happens to either register.
 */
export function twoRegisters(world: World): Story {
  const plain = { tipCents: 0, parts: [], isOnline: false, getsBeer: false, paysElsewhere: 'never' as const };
  const tables = several(world, 1, 2, (): Table => {
    const sale = { ...planSale(world), ...plain, goods: [], ordered: { tagessuppe: 1, mineralwasser: 2 } };
    return { sale, isOpenHere: false, isOpenBeside: false };
  });
  const counterSales = several(world, 0, 2, () => ({ ...planSale(world), ...plain, ordered: undefined }));

  /** Puts the table's bill into an empty cart, as soon as the service gives it; false when it is paid. */
  const open = async (till: Till, { sale }: Table): Promise<boolean> => {
    const { register, shop, pause, signedIn } = till;
    sale.orderId ??= saveElsewhere(shop, sale.ordered ?? {}).id;
    dropChangedTicket(till);
    register.useCartStore.getState().clearCart();
    for (;;) {
      await pause(1000, 60000);
      await signedIn();
      await sendRefusedAgain(till);
      const answer = await register.api.get<OrderRecord>(`/pos/orders/${sale.orderId}`).catch(() => undefined);
      if (answer?.data.ticketStatus === 'PAID') return false;
      if (!answer || register.alertIfTicketPendingOffline(answer.data)) continue;
      register.useCartStore.getState().loadFromTicket(answer.data);
      return true;
    }
  };

  return {
    async live(till) {
      await till.register.useOfflineQueueStore.getState().load();
      for (const table of tables)
        while (await open(till, table)) {
          table.isOpenHere = true;
          while (!table.isOpenBeside) await till.pause(10000, 60000);
          if (!isTaken(till, table.sale)) await pay(till, table.sale);
        }
    },

    async liveBeside(till) {
      const { register, pause, signedIn } = till;
      for (const table of tables) {
        while (!table.isOpenHere) await pause(10000, 60000);
        while (await open(till, table)) {
          table.isOpenBeside = true;
          await pause(60000, 300000);
        }
      }
      await register.useOfflineQueueStore.getState().load();
      for (const sale of counterSales)
        while (!sale.doneAt) {
          await signedIn();
          register.useCartStore.getState().clearCart();
          if (isTaken(till, sale)) sale.doneAt = world.now();
          else {
            addToCart(till, sale.goods);
            await pay(till, sale);
            await pause(1000, 30000);
          }
        }
    },

    check({ shop }) {
      for (const sale of [...tables.map((table) => table.sale), ...counterSales]) checkBooked(shop, sale);
    },
  };
}
