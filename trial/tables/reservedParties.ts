import { addToCart, agreeing, takeCash, takeMoney, turnToGuest } from '../people/cashier.ts';
import { piecesOf, several, sumOf } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Party {
  id: string;
  tableNumber: string;
  depositCents: number;
  goods: string[];
}

const TABLES = ['2', '4', '6', '11', '13', '22'];
const MENU = ['espresso', 'tagessuppe', 'mineralwasser'];

/**
 * Parties that paid a deposit are seated, order and pay the rest. Whatever happens to the register, each has one ticket,
 * pays it once, and gets no more credited than was paid before.
 */
export function reservedParties(world: World): Story {
  const parties = several(world, 1, 2, () => MENU[world.between(0, 2)] ?? '').map(
    (first, index): Party => ({
      id: `party-${index}`,
      tableNumber: TABLES[world.between(0, 2) * 2 + index] ?? '1',
      depositCents: world.between(1, 40) * 50,
      goods: [first, ...several(world, 0, 3, () => MENU[world.between(0, 2)] ?? '')],
    }),
  );

  const bookingOf = ({ shop }: Till, { id }: Party) => shop.reservations.find((reservation) => reservation.id === id);

  /** The party still reads the menu, and somebody else orders. */
  const serveOthersFirst = async (till: Till): Promise<void> => {
    const { setFulfillmentType, setTableNumber } = till.register.useCartStore.getState();
    if (world.chance(0.5)) setFulfillmentType('PICKUP');
    else setTableNumber('');
    addToCart(till, ['tee']);
    await takeCash(till);
  };

  const serve = async (till: Till, party: Party, visit: ReturnType<Till['register']['createTablesVisit']>) => {
    const { register } = till;
    const tables = await visit.reload();
    const table = tables.find(({ number }) => number === party.tableNumber);
    if (!table) return;
    // Whoever serves it has to come.
    if (table.canServe === false) return register.useAuthStore.getState().logout();
    let isAtSelling = false;
    const toSelling = () => {
      isAtSelling = true;
    };
    if (table.orderId) await agreeing(till, register.handleTableCheckout(table, visit, toSelling));
    else if (table.reservation?.id === party.id) {
      // Restless hands.
      const taps = [1, 2].map(() => register.handleSeatAndOpenOrder(table, visit, toSelling));
      await agreeing(till, Promise.all(taps));
    }
    const { items, loadedTicketId } = register.useCartStore.getState();
    if (!isAtSelling || !loadedTicketId) return;
    if (!items.length && world.chance(0.3)) return serveOthersFirst(till);
    if (!items.length) addToCart(till, party.goods);
    if (!items.length && world.chance(0.5)) await register.handleSaveAsTicket();
    else
      await takeMoney(
        till,
        [{ way: 'pay-cash' }],
        () => {},
        () => {},
      );
  };

  return {
    async live(till) {
      const { register, shop } = till;
      await register.useOfflineQueueStore.getState().load();
      for (const party of parties) {
        if (!bookingOf(till, party))
          shop.reservations.push({
            id: party.id,
            status: 'CONFIRMED',
            customerName: party.id,
            customerPhone: '',
            at: shop.now(),
            guestCount: 2,
            tableNumber: party.tableNumber,
            createdAt: new Date(shop.now()).toISOString(),
            depositCents: party.depositCents,
            depositAppliedCents: 0,
            depositPaidAt: new Date(shop.now()).toISOString(),
          });
        while (bookingOf(till, party)?.status !== 'COMPLETED') {
          const isReady = await turnToGuest(till);
          // They come whenever somebody is there to greet them.
          const booking = bookingOf(till, party);
          if (booking?.status === 'CONFIRMED') booking.at = shop.now() + 600_000;
          if (!isReady) continue;
          const visit = register.createTablesVisit();
          const leave = visit.open();
          await serve(till, party, visit);
          leave();
        }
      }
    },

    check(till) {
      for (const party of parties) {
        const tickets = till.shop.orders.filter(({ reservationId }) => reservationId === party.id);
        const pieces = piecesOf(tickets.flatMap(({ items }) => items));
        const payments = till.shop.orders.flatMap((order) => order.payments);
        const credited = sumOf(
          payments.filter(({ reference }) => reference === party.id).map(({ amountCents }) => amountCents),
        );
        const applied = bookingOf(till, party)?.depositAppliedCents;
        if (tickets.length !== 1 || pieces !== party.goods.length)
          throw new Error(`${party.id} has ${tickets.length} tickets with ${pieces} of ${party.goods.length} things.`);
        if (credited !== applied || credited > party.depositCents)
          throw new Error(`${party.id} paid ${party.depositCents} before, and was credited ${credited} (${applied}).`);
      }
    },
  };
}
