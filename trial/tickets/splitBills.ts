import type { Order } from '../../demo/sales/orderRecord.ts';
import type { OrderRecord } from '../../src/service/orders/orderRecord.ts';
import { addToCart, dropChangedTicket, sendRefusedAgain, takeCash } from '../people/cashier.ts';
import { piecesOf, several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Party {
  tableNumber: string;
  goods: string[];
  isServed?: true;
  /** Of all bookings that were tried. */
  keys: Set<string>;
}

const MENU = ['espresso', 'tagessuppe', 'mineralwasser'];

const isOfParty = ({ tableNumber }: Party, order: { tableNumber?: string | null; fromSplitTicketId?: string }) =>
  order.tableNumber === tableNumber && !order.fromSplitTicketId;

/** The bill of a party, as the service has it. */
const billOf = ({ orders }: Till['shop'], party: Party): Order | undefined =>
  orders.find((order) => isOfParty(party, order));

/** Presses the first button of whatever the register says. */
function readAlerts({ register }: Till): void {
  for (const { id, buttons } of register.useNoticeStore.getState().alerts)
    register.pressAlertButton(id, buttons.at(-1));
}

/**
 * A party orders, and its guests pay one after the other, each some of it. Whatever happens to the register, each piece is
 * paid once.
 */
export function splitBills(world: World): Story {
  const parties = several(
    world,
    1,
    1,
    (): Party => ({
      tableNumber: `party-${world.between(1, 1e9)}`,
      goods: several(world, 2, 5, () => MENU[world.between(0, MENU.length - 1)] ?? ''),
      keys: new Set<string>(),
    }),
  );

  /** Parks what the party orders, unless that is on its way already. */
  const order = async (till: Till, party: Party): Promise<void> => {
    const { register, shop } = till;
    const { queue, failed } = register.useOfflineQueueStore.getState();
    const waits = [...queue, ...failed].some(({ data }) => JSON.stringify(data ?? '').includes(party.tableNumber));
    if (waits || billOf(shop, party)) return;
    const cart = register.useCartStore.getState;
    cart().clearCart();
    addToCart(till, party.goods);
    cart().setFulfillmentType('DINE_IN');
    cart().setTableNumber(party.tableNumber);
    // Restless hands.
    await Promise.all([register.handleSaveAsTicket(), register.handleSaveAsTicket()]);
  };

  /** The next guest pays a part of the bill, or its rest. */
  const payPart = async (till: Till, party: Party, bill: OrderRecord): Promise<void> => {
    const { register } = till;
    const cart = register.useCartStore.getState;
    dropChangedTicket(till);
    cart().clearCart();
    if (!(await register.maySplitBill(bill))) return;
    const lines = bill.items ?? [];
    const chosen = new Map([[world.between(0, lines.length - 1), world.between(1, 3)]]);
    if (world.chance(0.3)) chosen.set(world.between(0, lines.length - 1), 1);
    const part = register.buildSplitSelection(lines, chosen);
    if ((await register.loadSplitPart(bill, part, () => true)) !== 'loaded') return;
    await takeCash(till, (key) => party.keys.add(key));
  };

  return {
    async live(till) {
      const { register, pause, signedIn } = till;
      await register.useOfflineQueueStore.getState().load();
      for (const party of parties)
        while (!party.isServed) {
          await pause(1000, 60000);
          await signedIn();
          readAlerts(till);
          await sendRefusedAgain(till);
          await order(till, party);
          const known = billOf(till.shop, party);
          const answer =
            known && (await register.api.get<OrderRecord>(`/pos/orders/${known.id}`).catch(() => undefined));
          if (answer?.data.ticketStatus === 'PAID') party.isServed = true;
          // Whoever serves the table has to come.
          else if (answer?.data.canServe === false) await register.useAuthStore.getState().logout();
          else if (answer) await payPart(till, party, answer.data);
        }
    },

    check({ shop, vouchedFor }) {
      for (const party of parties) {
        // With a full disk a part is only safe as long as the register lives, and staff are told so.
        const isUnsafe = shop.orders.some(
          ({ clientId = '', fromSplitTicketId }) =>
            fromSplitTicketId && party.keys.has(clientId) && !vouchedFor(`splitKey":"${clientId}`),
        );
        if (isUnsafe) continue;
        const bills = shop.orders.filter((each) => isOfParty(party, each));
        const parts = shop.orders.filter(({ fromSplitTicketId }) => bills.some(({ id }) => id === fromSplitTicketId));
        const paid = piecesOf([...bills, ...parts].flatMap(({ items }) => items));
        if (bills.length !== 1 || paid !== party.goods.length)
          throw new Error(`${paid} pieces of ${party.goods.length} were paid, on ${bills.length} bills.`);
      }
    },
  };
}
