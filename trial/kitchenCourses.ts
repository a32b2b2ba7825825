/*
 * Plays parties that order dishes in rounds, have courses called, change tables and pay, then
 * counts the paper that came out for each dish. The note of a dish ties it to its order and to its
 * bon. What to do next is read anew from the orders of the shop, so a deed that failed is simply
 * found undone and tried again. One deed runs at a time, while alerts are answered beside it. The
 * end of the day waits for late prints before the sheets are counted.
 */
import { createStore } from 'zustand/vanilla';
import type { Order } from '../demo/sales/orderRecord.ts';
import type { OrderRecord } from '../src/service/orders/orderRecord.ts';
import { addToCart, dropChangedTicket, loadTicket, sendRefusedAgain, takeMoney } from './cashier.ts';
import { BAR, followShop, KITCHEN, PATIENCE, playTroubles } from './kitchenTables.ts';
import { several } from './sale.ts';
import type { Till } from './till.ts';
import type { Story } from './trial.ts';
import type { World } from './world.ts';

const MENU = ['tagessuppe', 'kaesewaehe', 'espresso'];
/** After so many deeds a party only wants to finish. */
const MOST_DEEDS = 12;

/** The kitchen finds each by its note. */
interface Dish {
  product: string;
  note: string;
  /**
   * With null the dish belongs to no course, and callCourse never picks it.
   */
  course: number | null;
  /** Staff were told that the kitchen has to hear of it from them. */
  isTold?: true;
}

interface Party {
  /** What they order at once. */
  rounds: Dish[][];
  /**
   * Counts the turns of serve that got past its check of the queue, also those that achieved
   * nothing.
   */
  deeds: number;
}

const isOpen = ({ ticketStatus }: Order): boolean => ticketStatus === 'SAVED';
/**
 * Looks for the first dish only: a round is saved in one go, so its first note stands for the
 * rest.
 */
const has = (orders: readonly Order[], [dish]: readonly Dish[]): boolean =>
  orders.some(({ items }) => items.some(({ note }) => note === dish?.note));

/**
 * One matching note is enough, so tickets that moved and parts that were paid apart are found too.
 * A line without a note is compared as '', which no dish has.
 */
function ordersOf({ shop }: Till, { rounds }: Party): Order[] {
  const notes = rounds.flat().map(({ note }) => note);
  return shop.orders.filter(({ items }) => items.some(({ note }) => notes.includes(note ?? '')));
}

/**
 * Both halves are needed: a party that has not ordered yet has no open order either.
 */
function isServed(till: Till, party: Party): boolean {
  const orders = ordersOf(till, party);
  return party.rounds.every((round) => has(orders, round)) && !orders.some(isOpen);
}

/** Answers whatever the register says; what did not print is printed again. */
function readAlerts(till: Till, round: readonly Dish[] = []): void {
  dropChangedTicket(till);
  const { register } = till;
  for (const { id, text, buttons } of register.useNoticeStore.getState().alerts) {
    if (text.includes('wird kein Küchen-/Bar-Bon gedruckt')) for (const dish of round) dish.isTold = true;
    register.pressAlertButton(id, buttons.at(-1));
  }
}

/**
 * Guests order in courses, which are called one by one; some pay apart, some take a dish to another table. Whatever happens
 * to register, network and printers, each dish comes out once, but for copies that say so.
 */
export function kitchenCourses(world: World): Story {
  // Callers take undefined to mean that there was nothing to choose from.
  const anyOf = <Thing>(things: readonly Thing[]): Thing | undefined => things[world.between(0, things.length - 1)];
  const parties = several(world, 1, 2, (): Party => {
    const dish = (): Dish => ({
      product: anyOf(MENU) ?? '',
      note: `Gast ${world.between(1, 1e9)}`,
      course: anyOf([null, 1, 2, 3]) ?? null,
    });
    const rounds = several(world, 1, 3, () => several(world, 1, 3, dish));
    // Where a first course comes later, the next one may print twice.
    if (rounds[0]?.[0]) rounds[0][0].course = 1;
    return { rounds, deeds: 0 };
  });

  // A table is taken only while a saved ticket has its number; paid orders leave it free.
  const freeTable = ({ shop }: Till): string | undefined =>
    anyOf(shop.tables.filter(({ number }) => !shop.orders.some((each) => isOpen(each) && each.tableNumber === number)))
      ?.number;

  async function order(till: Till, ticket: Order | undefined, round: readonly Dish[]): Promise<void> {
    const { register } = till;
    const cart = register.useCartStore.getState;
    cart().clearCart();
    // If the ticket cannot be loaded, the round stays unsent, and a later turn of serve finds it
    // again.
    if (ticket && !(await load(till, ticket, false))) return;
    for (const { product, note, course } of round) {
      addToCart(till, [product]);
      // Note and course go to the last line, so they are set before the next dish is added. With
      // two lines loaded from the ticket, the first new dish has index 2.
      cart().updateItemNote(cart().items.length - 1, note);
      cart().updateItemCourse(cart().items.length - 1, course);
    }
    cart().setFulfillmentType('DINE_IN');
    if (!ticket) cart().setTableNumber(freeTable(till) ?? '');
    world.note(`orders ${round.map(({ note, course }) => `${note} (${course})`)}`);
    await register.handleSaveAsTicket();
    readAlerts(till, round);
    // Somebody else serves the table.
    if (cart().items.length && world.chance(0.5)) await register.useAuthStore.getState().logout();
  }

  /** Takes all of a ticket into the cart, or one piece of it. */
  async function load(till: Till, { id }: Order, isPart: boolean): Promise<boolean> {
    const { register } = till;
    register.useCartStore.getState().clearCart();
    const answer = await register.api.get<OrderRecord>(`/pos/orders/${id}`).catch(() => undefined);
    // Whoever serves the table has to come.
    if (answer?.data.canServe === false) await register.useAuthStore.getState().logout();
    // Nothing else happens to a bill while a part that was paid still has to come off it.
    if (!answer || !(await register.maySplitBill(answer.data))) return false;
    if (!isPart) return loadTicket(till, id);
    const lines = answer.data.items ?? [];
    // The key is a position in the ticket, the value the number of pieces: of three lines, 1 => 1
    // takes one piece of the second.
    const part = register.buildSplitSelection(lines, new Map([[world.between(0, lines.length - 1), 1]]));
    return (await register.loadSplitPart(answer.data, part, () => true)) === 'loaded';
  }

  async function pay(till: Till, ticket: Order, isPart: boolean): Promise<void> {
    const { register, pause } = till;
    if (!(await load(till, ticket, isPart))) return;
    const { splitOriginalTicketId: splitParentId, getSettleBlockReason } = register.useCartStore.getState();
    if (getSettleBlockReason()) return;
    world.note(`pays ${isPart ? 'a part of ' : ''}${ticket.id}`);
    // Set before money is taken, so that it is in place when the success and receipt handlers run.
    // A whole ticket sets false, which clears what an earlier part left here.
    register.useAfterSaleStore.setState({ paidSplitPart: !!splitParentId, splitParentId });
    let isPaid = false;
    await takeMoney(
      till,
      [],
      () => {},
      (orderId, info) => {
        isPaid = true;
        register.handlePaymentSuccess(orderId, info);
      },
    );
    // Only the success callback proves a payment. Without it the ticket is left for a later turn.
    if (!isPaid) return;
    await pause(5000, 60000);
    register.handleReceiptDone();
  }

  async function move(till: Till, { id, tableNumber, items }: Order): Promise<void> {
    const { register } = till;
    const target = freeTable(till);
    const answer = await register.api.get<OrderRecord>(`/pos/orders/${id}`).catch(() => undefined);
    if (!answer || !target || !tableNumber || !(await register.maySplitBill(answer.data))) return;
    const [first] = items;
    // With null the whole ticket moves, otherwise just its first line.
    const itemIds = first?.id && world.chance(0.7) ? [first.id] : null;
    world.note(`moves ${itemIds ? first?.note : 'all'} of ${id} to ${target}`);
    const table = { number: tableNumber } as Parameters<typeof register.sendMove>[0]['table'];
    // A failed move is dropped: ordersOf goes by notes, so the party is found at either table.
    await register.sendMove({ table, ticket: answer.data, target, itemIds }).catch(() => {});
  }

  async function callCourse({ register }: Till, ticket: Order): Promise<void> {
    // A ticket with courses 1, null and 3 offers 1 and 3. Nothing remembers which were called, so
    // a course may be called twice, and its dishes must still have just one unmarked bon.
    const course = anyOf([1, 2, 3].filter((each) => ticket.items.some((line) => line.course === each)));
    if (!course) return;
    world.note(`calls course ${course} of ${ticket.id}`);
    const list = createStore(() => ({ tickets: [] }));
    await register.createCourseStates(list).fireCourse(ticket as OrderRecord, course);
  }

  async function serve(till: Till, party: Party): Promise<void> {
    const { queue, failed } = till.register.useOfflineQueueStore.getState();
    // Orders that still wait in the register are missing from the shop, so deciding now could
    // order the same round twice.
    if (queue.length || failed.length) return;
    const orders = ordersOf(till, party);
    const next = party.rounds.find((round) => !has(orders, round));
    const ticket = anyOf(orders.filter(isOpen));
    party.deeds += 1;
    const chance = party.deeds > MOST_DEEDS ? 1 : world.random();
    // With a round left and a ticket open, 0.1 calls a course, 0.2 moves, 0.3 pays a part and 0.7
    // orders. With no round left, 0.7 pays the whole ticket. From the 13th deed on chance is 1, so
    // only ordering and paying in full remain.
    if (next && (!ticket || chance > 0.4)) await order(till, ticket, next);
    else if (!ticket) return;
    else if (chance < 0.15) await callCourse(till, ticket);
    else if (chance < 0.25) await move(till, ticket);
    else if (chance < 0.4 || !next) await pay(till, ticket, chance < 0.4);
    await (world.chance(0.5) ? till.pause(100, 5000) : till.pause(...PATIENCE));
  }

  /** Does something while somebody agrees to whatever the register asks. */
  async function agreeing(till: Till, work: Promise<void>): Promise<void> {
    let isOver = false;
    const over = () => {
      isOver = true;
    };
    // Failure ends the loop just as success does, and the error goes no further.
    work.then(over, over);
    while (!isOver) {
      readAlerts(till);
      await till.pause(100, 2000);
    }
  }

  return {
    needsRoom: true,
    setUp(till) {
      const { register, shop } = till;
      register.usePrinterStore.setState({ printers: [KITCHEN, BAR] });
      followShop(till, false, () => {});
      // Has to come after followShop, which switches this feature off.
      shop.features.coursePrintSplit = true;
      register.setAfterSplitSettle(register.takeSettledPartOff);
      const loadFeatures = () => void register.useFeaturesStore.getState().load();
      // The subscription reports changes only, so somebody who is already signed in needs this
      // call.
      if (register.useAuthStore.getState().isLoggedIn) loadFeatures();
      register.useAuthStore.subscribe(({ isLoggedIn }, before) => {
        if (isLoggedIn && !before.isLoggedIn) loadFeatures();
      });
    },
    async live(till) {
      const { register, pause, signedIn } = till;
      let isOver = false;
      void playTroubles(till, () => isOver);
      await register.useOfflineQueueStore.getState().load();
      // A register that is new in the shop does not know yet that courses are printed one by one.
      while (!till.disk.has('pos_features_v1')) {
        await signedIn();
        await register.useFeaturesStore.getState().load();
        await pause(1000, 10000);
      }
      while (!parties.every((party) => isServed(till, party)))
        for (const party of parties) {
          await pause(1000, 30000);
          await signedIn();
          readAlerts(till);
          await sendRefusedAgain(till);
          // Asked again because the pause, the sign-in and the resending may have finished this
          // party meanwhile.
          if (!isServed(till, party)) await agreeing(till, serve(till, party));
        }
      isOver = true;
    },
    async endDay(till) {
      for (const name of ['kitchen', 'bar'] as const) till.printers[name].setTrouble();
      await till.signedIn();
      for (let quietMinutes = 0; quietMinutes < 5; quietMinutes += 1) {
        await till.pause(60_000, 60_000);
        // An alert starts the count again: the loop then adds one, so four more minutes without
        // alerts must follow.
        if (till.register.useNoticeStore.getState().alerts.length) quietMinutes = 0;
        readAlerts(till);
      }
    },
    check({ printers }) {
      // Sheets of both printers are pooled, so a dish counts wherever it was printed.
      const sheets = [...printers.kitchen.sheets, ...printers.bar.sheets].map(({ lines }) => lines.join('\n'));
      for (const { note, product, course, isTold } of parties.flatMap(({ rounds }) => rounds.flat())) {
        const bons = sheets.filter((sheet) => sheet.includes(note));
        const unmarked = bons.filter((bon) => !bon.includes('Kopie'));
        // One unmarked bon and two copies pass, two unmarked ones fail. No bon at all passes only
        // if staff were told.
        if (unmarked.length > 1 || (!bons.length && !isTold))
          throw new Error(
            `${product} of ${note}, course ${course}, is on ${bons.length} bons, ${unmarked.length} of them unmarked.`,
          );
      }
    },
  };
}
