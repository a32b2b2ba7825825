import type { Order } from '../../demo/sales/orderRecord.ts';
import { agreeing, sendRefusedAgain } from '../people/cashier.ts';
import {
  amidTroubles,
  BAR,
  checkCookedOnce,
  comesTwice,
  followShop,
  isForgotten,
  isUnheard,
  KITCHEN,
  knowCourses,
  MENU,
  PATIENCE,
  printWhatIsOwed,
} from '../people/kitchen.ts';
import { several } from '../people/sale.ts';
import {
  callCourse,
  checkPaidOnce,
  type Dish,
  loadBill,
  moveLine,
  orderByHandheld,
  parkDishes,
  readAlerts,
  takeBillMoney,
  waitingCourses,
} from '../people/waiter.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** After so many deeds a party only wants to finish. */
const MOST_DEEDS = 12;

interface Party {
  /** What they order at once. */
  rounds: (Dish & { isTold?: boolean; isRepeated?: boolean })[][];
  /** When they did something. */
  deeds: number[];
  /** The register that sees to them now, by its number. */
  servedAt: number;
}

const isUnpaid = ({ ticketStatus }: Order): boolean => ticketStatus === 'SAVED';
const has = (orders: readonly Order[], [dish]: readonly Dish[]): boolean =>
  orders.some(({ items }) => items.some(({ note }) => note === dish?.note));

function ordersOf({ shop }: Till, { rounds }: Party): Order[] {
  const notes = rounds.flat().map(({ note }) => note);
  return shop.orders.filter(({ items }) => items.some(({ note }) => notes.includes(note ?? '')));
}

function isServed(till: Till, party: Party): boolean {
  const orders = ordersOf(till, party);
  return party.rounds.every((round) => has(orders, round)) && !orders.some(isUnpaid);
}

/**
 * Guests order in courses, which are called one by one; some pay apart, some take a dish to another table. Where there are
 * two registers, any of it happens at either of them. Whatever happens to these, to network and printers, each dish comes
 * out once, but for copies that say so.
 */
export function kitchenCourses(world: World): Story {
  const registers = world.between(1, 2);
  /** The first register prints for the second one, and for a handheld. */
  const isForOthers = registers > 1 && world.chance(0.5);
  let isOpen = !isForOthers;
  const anyOf = <Thing>(things: readonly Thing[]): Thing | undefined => things[world.between(0, things.length - 1)];
  const parties = several(world, 1, 2, (): Party => {
    // Where an earlier course comes later, the next one may print twice.
    let least = 1;
    const dish = (): Dish => ({
      product: anyOf(MENU) ?? '',
      note: `Gast ${world.between(1, 1e9)}`,
      course: anyOf([null, 1, 2, 3].filter((course) => !course || course >= least)) ?? null,
    });
    const rounds = several(world, 1, 3, () => {
      const dishes = several(world, 1, 3, dish);
      least = Math.max(least, ...dishes.map(({ course }) => course ?? 0));
      return dishes;
    });
    if (rounds[0]?.[0]) rounds[0][0].course = 1;
    return { rounds, deeds: [], servedAt: world.between(1, registers) };
  });

  const freeTable = ({ shop }: Till): string =>
    anyOf(
      shop.tables.filter(({ number }) => !shop.orders.some((each) => isUnpaid(each) && each.tableNumber === number)),
    )?.number ?? '';

  /** Where the service does not name the second register, what it brings to the kitchen may come twice. */
  function expectTwice(till: Till, { rounds, servedAt }: Party, ticket?: Order, ordered: Party['rounds'][number] = []) {
    if (!isForOthers || servedAt !== 2 || !comesTwice(till, ticket)) return;
    const waiting = rounds.flat().filter(({ course }) => ticket?.heldCourses.includes(course ?? 0));
    for (const dish of [...ordered, ...waiting]) dish.isRepeated = true;
  }

  async function order(
    till: Till,
    party: Party,
    ticket: Order | undefined,
    round: Party['rounds'][number],
  ): Promise<void> {
    if (isForOthers && world.chance(0.3)) {
      world.note(`handheld orders ${round.map(({ note, course }) => `${note} (${course})`)}`);
      return orderByHandheld(till, ticket?.tableNumber ?? freeTable(till), round, ticket);
    }
    till.register.useCartStore.getState().clearCart();
    if (ticket && !(await loadBill(till, ticket, false))) return;
    world.note(`orders ${round.map(({ note, course }) => `${note} (${course})`)}`);
    expectTwice(till, party, ticket, round);
    if (await parkDishes(till, freeTable(till), round)) for (const dish of round) dish.isTold = true;
  }

  async function pay(till: Till, party: Party, ticket: Order, isPart: boolean): Promise<void> {
    till.register.useCartStore.getState().clearCart();
    if (!(await loadBill(till, ticket, isPart))) return;
    world.note(`pays ${isPart ? 'a part of ' : ''}${ticket.id}`);
    expectTwice(till, party, ticket);
    await takeBillMoney(till);
  }

  async function call(till: Till, ticket: Order): Promise<void> {
    const course = anyOf(waitingCourses(till, ticket));
    if (!course) return;
    await callCourse(till, ticket, course);
  }

  async function serve(till: Till, party: Party): Promise<void> {
    const orders = ordersOf(till, party);
    const next = party.rounds.find((round) => !has(orders, round));
    const ticket = anyOf(orders.filter(isUnpaid));
    party.deeds.push(world.now());
    const chance = party.deeds.length > MOST_DEEDS ? 1 : world.random();
    if (next && (!ticket || chance > 0.4)) await order(till, party, ticket, next);
    else if (!ticket) return;
    else if (chance < 0.15) await call(till, ticket);
    else if (chance < 0.25) await moveLine(till, ticket, freeTable(till), world.chance(0.7));
    else if (chance < 0.4 || !next) await pay(till, party, ticket, chance < 0.4);
    await (world.chance(0.5) ? till.pause(100, 5000) : till.pause(...PATIENCE));
  }

  const isAllSent = ({ register }: Till): boolean => {
    const { queue, failed } = register.useOfflineQueueStore.getState();
    return !queue.length && !failed.length;
  };

  /** The guests go on at another register, once the service knows all that they did at this one. */
  async function handOver(till: Till, party: Party, number: number): Promise<void> {
    const { register } = till;
    await register.finishEarlierMoves();
    await till.pause(...PATIENCE);
    for (const { id } of ordersOf(till, party)) if (await register.hasPendingSplitSettle(id)) return;
    if (!isAllSent(till)) return;
    world.note(`go from register ${number} to ${3 - number}`);
    party.servedAt = 3 - number;
  }

  async function work(till: Till, number: number): Promise<void> {
    const { pause, signedIn } = till;
    await knowCourses(till);
    // A register that is new in the shop prints nothing old.
    while (!isOpen) {
      await pause(1000, 10000);
      isOpen ||= number === 1 && till.disk.has('orders_seen_until_v1');
    }
    while (!parties.every((party) => isServed(till, party)))
      for (const party of parties) {
        await pause(1000, 30000);
        await signedIn();
        readAlerts(till);
        await sendRefusedAgain(till);
        if (party.servedAt !== number || isServed(till, party) || !isAllSent(till)) continue;
        await agreeing(till, serve(till, party), readAlerts);
        if (registers > 1 && world.chance(0.5)) await agreeing(till, handOver(till, party, number), readAlerts);
      }
  }

  return {
    needsRoom: true,
    setUp(till, number) {
      till.register.usePrinterStore.setState({ printers: [KITCHEN, BAR] });
      const printsForOthers = isForOthers && number === 1;
      const onCheck = () => {
        const isLate = (party: Party) =>
          party.deeds.some((at) => isForgotten(till, at)) ||
          ordersOf(till, party).some((each) => isUnheard(till, each));
        for (const party of printsForOthers ? parties.filter(isLate) : [])
          for (const dish of party.rounds.flat()) dish.isTold = true;
      };
      followShop(till, { isByCourse: true, isForOthers: printsForOthers, onCheck });
    },
    live: (till) => amidTroubles(till, work(till, 1)),
    ...(registers > 1 && { liveBeside: (till: Till) => work(till, 2) }),
    endDay: (till) => printWhatIsOwed(till, () => void readAlerts(till)),
    check({ printers, shop }) {
      const dishes = parties.flatMap(({ rounds }) => rounds.flat());
      checkPaidOnce(
        shop,
        dishes.map(({ note }) => note),
      );
      checkCookedOnce(printers, dishes);
    },
  };
}
