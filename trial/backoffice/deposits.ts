import type { Order } from '../../demo/sales/orderRecord.ts';
import { addToCart, agreeing, loadTicket, takeCash, turnToGuest } from '../people/cashier.ts';
import { several, sumOf } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Deposit {
  /** Of the special order. */
  id: string;
  number: string;
  /** No two are the same. */
  cents: number;
  /** The customer pays at the other register. */
  isParked: boolean;
}

/**
 * Customers pay deposits for what the shop has ordered for them, some of them with a coffee or two at once, some at another
 * register, and the rest when they fetch it, if there is one. Whatever happens, each special order is credited what its lines
 * have brought in, once, or an alert has named it; then deposits and rest make the price, and the last sale is linked.
 */
export function deposits(world: World): Story {
  const orders = several(world, 1, 3, () => null).map((_, index) => ({
    id: `ordered-${index}`,
    // Each is a part of the next one.
    number: `SB-${'1234'.slice(0, index + 2)}`,
    restCents: world.chance(0.7) ? 5000 : 0,
  }));
  let paid = 0;
  const planned: Deposit[] = orders.flatMap((order) =>
    several(world, 1, 2, () => {
      paid += 1;
      return { ...order, cents: paid * 1000 + world.between(1, 99) * 5, isParked: world.chance(0.3) };
    }),
  );
  const named = new Set<string>();
  const priceOf = (wanted: string): number =>
    (orders.find(({ number }) => number === wanted)?.restCents ?? 0) +
    sumOf(planned.filter(({ number }) => number === wanted).map(({ cents }) => cents));

  const linesOf = ({ items }: Order, number: string) =>
    items.filter(({ productName }) => productName === `Anzahlung ${number}`);
  const salesOf = ({ shop }: Till, { number, cents }: Deposit): Order[] =>
    shop.orders.filter((order) => linesOf(order, number).some(({ lineGrossCents }) => lineGrossCents === cents));
  const isPaid = (till: Till, deposit: Deposit): boolean =>
    salesOf(till, deposit).some(({ paymentStatus }) => paymentStatus === 'BEZAHLT');

  const restsOf = ({ shop }: Pick<Till, 'shop'>, number: string) =>
    shop.orders
      .filter(({ paymentStatus }) => paymentStatus === 'BEZAHLT')
      .flatMap(({ id: orderId, items }) =>
        items
          .filter(({ productName }) => productName === `Sonderbestellung ${number}`)
          .map(({ lineGrossCents: cents }) => ({ orderId, cents })),
      );

  const isAllSent = ({ register }: Till): boolean => {
    const { queue, failed } = register.useOfflineQueueStore.getState();
    return !queue.length && !failed.length;
  };

  const isHome = ({ shop }: Pick<Till, 'shop'>, wanted: string): boolean =>
    shop.specialOrders.some(({ id, status }) => id === wanted && status === 'PICKED_UP');

  /** The customer pays what is left by now, and takes the goods along. */
  const fetchGoods = async (till: Till, id: string): Promise<void> => {
    const { register, pause } = till;
    if (!(await turnToGuest(till))) return;
    await register.useOrdersStore.getState().fetchPosOrders();
    await pause(1000, 30_000);
    const specialOrders = register.createSpecialOrdersVisit();
    const link = register.createOrderLinkVisit(register.createRepairsVisit(() => {}).jobs, specialOrders);
    const stops = [specialOrders.open(), link.open()];
    await specialOrders.load();
    const order = specialOrders.list.getState().items?.find((one) => one.id === id);
    const paidBefore = sumOf(planned.filter((deposit) => deposit.id === id).map(({ cents }) => cents));
    const isKnown = order && (order.depositCents === paidBefore || named.has(order.specialNumber));
    if (order?.orderId) await agreeing(till, register.markSoPickedUp(specialOrders, order));
    else if (
      isKnown &&
      isAllSent(till) &&
      order.depositCents !== order.targetCents &&
      !restsOf(till, order.specialNumber).length
    ) {
      // Restless hands.
      const taps = [1, 2].map(() =>
        register.chargeRest(
          specialOrders,
          order,
          () => {},
          () => {},
        ),
      );
      await agreeing(till, Promise.all(taps));
      await takeCash(till);
      await agreeing(till, Promise.all([link.confirmLink(), link.confirmLink()]));
    }
    for (const stop of stops) stop();
  };

  return {
    // A payment that was sent from the queue must not wait there again after a kill.
    needsRoom: true,

    setUp({ register, shop }) {
      for (const { id, number } of orders)
        if (!shop.specialOrders.some((order) => order.id === id))
          shop.specialOrders.push({
            id,
            specialNumber: number,
            kind: 'ORDER',
            status: 'ARRIVED',
            targetCents: priceOf(number),
            customerName: id,
            customerPhone: null,
            customerEmail: 'kundin@example.ch',
            description: 'Collier',
            createdAt: new Date(shop.now()).toISOString(),
            deposits: [],
            statusLog: [],
          });
      register.useOrdersStore.subscribe(({ posOrders }, before) => {
        if (posOrders !== before.posOrders) void register.followJobSales();
      });
      register.useNoticeStore.subscribe(({ alerts }) => {
        for (const { text } of alerts)
          for (const { number } of orders) if (text.includes(`prüfen (${number})`)) named.add(number);
      });
    },

    async live(till) {
      const { register, pause } = till;
      await register.useOfflineQueueStore.getState().load();
      for (const deposit of planned)
        while (!isPaid(till, deposit)) {
          if (!(await turnToGuest(till)) || salesOf(till, deposit).length) continue;
          // Whoever comes to the selling screen sees the newest sales.
          void register.useOrdersStore.getState().fetchPosOrders();
          // Who has ordered two things pays for both at once.
          const other = planned.find((one) => one.id !== deposit.id && !salesOf(till, one).length);
          for (const { number, ...each } of other && world.chance(0.3) ? [deposit, other] : [deposit]) {
            const order = { ...each, specialNumber: number, status: '', customerName: '', description: '' };
            register.addSpecialToCart(register.createSpecialOrdersVisit(), order, each.cents, 'deposit', () => {});
            await pause(10, 1000);
          }
          if (world.chance(0.3)) addToCart(till, ['espresso']);
          await pause(0, 5000);
          if (deposit.isParked) await agreeing(till, register.handleSaveAsTicket());
          else await takeCash(till);
        }
      for (const { id, number } of orders)
        while (!isHome(till, id) && !(named.has(number) && restsOf(till, number).length)) await fetchGoods(till, id);
    },

    async liveBeside(till) {
      await till.register.useOfflineQueueStore.getState().load();
      while (!planned.every((deposit) => isPaid(till, deposit))) {
        if (!(await turnToGuest(till))) continue;
        const parked = planned
          .flatMap((deposit) => salesOf(till, deposit))
          .find(({ ticketStatus }) => ticketStatus === 'SAVED');
        if (parked && (await loadTicket(till, parked.id))) await takeCash(till);
      }
    },

    async endDay(till) {
      const { register, disk, pause, signedIn } = till;
      await signedIn();
      const isWaiting = () =>
        JSON.parse(disk.get('pos_so_deposits_v1') ?? '[]').some(
          ({ productId, told }: { productId: string; told?: true }) =>
            !told &&
            till.shop.orders.some(
              ({ items, paymentStatus }) =>
                paymentStatus === 'BEZAHLT' && items.some((line) => line.productId === productId),
            ),
        );
      for (let minutes = 0; isWaiting(); minutes += 1) {
        if (minutes > 30) throw new Error(`Still noted: ${disk.get('pos_so_deposits_v1')}`);
        await register.useOrdersStore.getState().fetchPosOrders();
        await pause(60_000, 60_000);
        await agreeing(till, pause(1000, 1000));
      }
    },

    check({ shop }) {
      for (const { id, number } of orders) {
        const credits = shop.specialOrders.find((order) => order.id === id)?.deposits ?? [];
        const brought = shop.orders
          .filter(({ paymentStatus }) => paymentStatus === 'BEZAHLT')
          .flatMap((order) => linesOf(order, number));
        const [credited, owed] = [
          sumOf(credits.map(({ cents }) => cents)),
          sumOf(brought.map(({ lineGrossCents }) => lineGrossCents)),
        ];
        if (new Set(credits.map(({ orderId }) => orderId)).size < credits.length || credited > owed)
          throw new Error(`${number} was credited ${JSON.stringify(credits)} of ${owed}.`);
        if (credited < owed && !named.has(number)) throw new Error(`${number} lacks ${owed - credited} of ${owed}.`);
        const rests = restsOf({ shop }, number);
        const restCents = sumOf(rests.map(({ cents }) => cents));
        if (rests.length > 1 || (!named.has(number) && credited + restCents !== priceOf(number)))
          throw new Error(`${number} costs ${priceOf(number)}; paid ${credited} and ${JSON.stringify(rests)}.`);
        const { orderId } = shop.specialOrders.find((order) => order.id === id) ?? {};
        const last = rests[0]?.orderId ?? credits.at(-1)?.orderId;
        if (orderId !== last && !named.has(number))
          throw new Error(`${number} was paid by ${last}, not by ${orderId}.`);
      }
    },
  };
}
