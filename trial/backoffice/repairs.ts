import type { Order } from '../../demo/sales/orderRecord.ts';
import type { Repair } from '../../src/backoffice/repairs/repair.ts';
import { addToCart, agreeing, loadTicket, takeCash, turnToGuest } from '../people/cashier.ts';
import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** By then whatever was sent has reached the service. */
const SURELY_ARRIVED_MS = 90_000;
const HOUR_MS = 60 * 60_000;

interface Customer {
  /** What is mended for one customer is paid together. */
  rings: string[];
  /** "receipt": under warranty, with a receipt over nothing. */
  pays: 'nothing' | 'receipt' | 'price';
  /** The customer pays at the other register. */
  isParked: boolean;
  /** Whoever pays in advance comes back on another day. */
  hoursLater: number;
  comesAt?: number;
}

const isPaid = ({ paymentStatus }: Order): boolean => paymentStatus === 'BEZAHLT';

/**
 * Rings are taken in, mended and handed out: some are paid, two in one sale or at the other register, and fetched days
 * later. Somebody presses again as long as nobody says what became of it, and after a restart looks into the list first: each
 * ring is taken in once, is linked to the sale that paid it, and goes home once.
 */
export function repairs(world: World): Story {
  let taken = 0;
  const customers: Customer[] = several(world, 1, 3, () => ({
    rings: several(world, 1, 2, () => `Ring ${++taken}`),
    ...(world.chance(0.4)
      ? { pays: world.chance(0.5) ? ('nothing' as const) : ('receipt' as const), isParked: false }
      : { pays: 'price' as const, isParked: world.chance(0.4) }),
    hoursLater: world.chance(0.2) ? world.between(10, 30) : 0,
  }));

  function enter({ register }: Till) {
    const visit = register.createRepairsVisit(() => {});
    const link = register.createOrderLinkVisit(visit.jobs, register.createSpecialOrdersVisit());
    const stops = [visit.jobs.open(), link.open()];
    return {
      visit,
      link,
      leave: () => {
        for (const stop of stops) stop();
      },
    };
  }
  type Desk = ReturnType<typeof enter>;
  type Visit = Desk['visit'];

  /** The ring as the service knows it, as soon as the list can be loaded; undefined while it was not taken in. */
  async function find({ pause, signedIn }: Till, { jobs }: Visit, ring: string): Promise<Repair | undefined> {
    for (;;) {
      await signedIn();
      await jobs.load();
      const { items } = jobs.list.getState();
      if (items) return items.find(({ objectLabel }) => objectLabel === ring);
      await pause(1000, 10000);
    }
  }

  async function takeIn(till: Till, visit: Visit, ring: string): Promise<void> {
    visit.openIntake();
    const piece = visit.store.getState().intake;
    const close = piece?.intake.open();
    piece?.intake.customer.type('customerName', `Kundin mit ${ring}`);
    piece?.intake.customer.type('email', 'nina.baumann@example.ch');
    piece?.type('objectLabel', ring);
    piece?.type('defect', 'Enger machen');
    while (visit.store.getState().intake) {
      await till.signedIn();
      await agreeing(till, Promise.all([piece?.intake.submit(), world.chance(0.3) && piece?.intake.submit()]));
      // A service that knows no keys takes in what is still on its way a second time.
      const isPatient = visit.store.getState().intake && till.shop.habits.knownKey === 'repeats';
      await till.pause(isPatient ? SURELY_ARRIVED_MS : 500, isPatient ? SURELY_ARRIVED_MS : 20000);
    }
    close?.();
  }

  /** Sales and parked tickets. */
  const salesOf = ({ shop }: Pick<Till, 'shop'>, ring: string): Order[] => {
    const number = shop.repairs.find(({ objectLabel }) => objectLabel === ring)?.repairNumber;
    return shop.orders.filter(({ items }) => items.some(({ productName }) => productName === `Reparatur ${number}`));
  };

  /** Two rings of one customer lie in one cart, perhaps with a coffee. */
  async function charge(till: Till, { rings, pays, isParked }: Customer): Promise<void> {
    if (!(await turnToGuest(till)) || rings.some((ring) => salesOf(till, ring).length)) return;
    const { visit, leave } = enter(till);
    for (const ring of rings) {
      const repair = await find(till, visit, ring);
      if (!repair) continue;
      if (pays === 'receipt') visit.addRepairToCart(repair, 0, { warranty: true });
      else visit.addRepairToCart(repair, world.between(20, 150) * 50);
      await till.pause(10, 60_000);
    }
    leave();
    if (world.chance(0.3)) addToCart(till, ['espresso']);
    if (isParked) await agreeing(till, till.register.handleSaveAsTicket());
    else await takeCash(till);
  }

  /** Takes the ring in, unless that was done, and presses what the screen offers until the list shows it in this state. */
  async function bring(till: Till, ring: string, wanted: string, press: (repair: Repair, at: Desk) => unknown) {
    for (let presses = 0; ; presses += 1) {
      if (presses > 500) throw new Error(`${ring} never gets ${wanted}.`);
      const desk = enter(till);
      const repair = await find(till, desk.visit, ring);
      const isThere = repair && [wanted, 'PICKED_UP'].includes(repair.status);
      if (!repair) await takeIn(till, desk.visit, ring);
      else if (!isThere) {
        const pressed = () => press(repair, desk);
        await agreeing(till, Promise.all([pressed(), world.chance(0.3) && pressed()]));
        await till.pause(500, 20000);
      }
      desk.leave();
      if (isThere) return;
    }
  }

  const handOut = (till: Till, ring: string, { pays }: Customer) =>
    bring(till, ring, 'PICKED_UP', (repair, { visit, link }) => {
      if (pays === 'nothing') return visit.askToCloseUnpaid(repair);
      if (link.store.getState().offer) return link.confirmLink();
      return repair.orderId && world.chance(0.3) && visit.markPickedUp(repair);
    });

  return {
    // A payment that was sent from the queue must not wait there again after a kill.
    needsRoom: true,

    setUp({ register }) {
      register.useOrdersStore.subscribe(({ posOrders }, before) => {
        if (posOrders !== before.posOrders) void register.followJobSales();
      });
    },

    async live(till) {
      const { register, shop, pause } = till;
      await register.useOfflineQueueStore.getState().load();
      await pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
      const isGone = (ring: string) =>
        shop.repairs.some(({ objectLabel, status }) => objectLabel === ring && status === 'PICKED_UP');
      for (const customer of customers.filter(({ rings }) => !rings.every(isGone))) {
        for (const ring of customer.rings)
          await bring(till, ring, 'READY', (repair, { visit }) => visit.changeStatus(repair, 'READY'));
        const isDue = () =>
          customer.pays !== 'nothing' && !customer.rings.every((ring) => salesOf(till, ring).some(isPaid));
        while (isDue()) await charge(till, customer);
        customer.comesAt ??= world.now() + customer.hoursLater * HOUR_MS;
        const waitsMs = Math.max(0, customer.comesAt - world.now());
        await pause(waitsMs, waitsMs);
        for (const ring of customer.rings) await handOut(till, ring, customer);
      }
    },

    async liveBeside(till) {
      await till.register.useOfflineQueueStore.getState().load();
      const parked = customers
        .filter(({ pays, isParked }) => isParked && pays !== 'nothing')
        .flatMap(({ rings }) => rings);
      while (!parked.every((ring) => salesOf(till, ring).some(isPaid))) {
        if (!(await turnToGuest(till))) continue;
        const ticket = parked
          .flatMap((ring) => salesOf(till, ring))
          .find(({ ticketStatus }) => ticketStatus === 'SAVED');
        if (!ticket) await till.pause(HOUR_MS / 60, HOUR_MS / 6);
        else if (await loadTicket(till, ticket.id)) await takeCash(till);
      }
    },

    check({ shop }) {
      for (const { rings, pays } of customers)
        for (const ring of rings) {
          const known = shop.repairs.filter(({ objectLabel }) => objectLabel === ring);
          const ways = known.map(({ statusLog }) => statusLog.map(({ status }) => status).join(' '));
          if (ways.join() !== 'ACCEPTED READY PICKED_UP') throw new Error(`${ring}: ${ways.join(', and ')}`);
          const sales = salesOf({ shop }, ring).map(({ id }) => id);
          const [{ orderId = '', warranty = false } = {}] = known;
          if (sales.join() !== orderId || warranty !== (pays !== 'price'))
            throw new Error(
              `${ring} was paid by ${sales}, and went home with ${orderId || 'none'}, ${pays}, ${warranty}.`,
            );
        }
    },
  };
}
