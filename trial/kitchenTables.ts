import { lineOf } from '../demo/goods/prices.ts';
import type { Order, SentLine } from '../demo/sales/orderRecord.ts';
import { takeTicket } from '../demo/sales/tickets.ts';
import { addToCart, dropChangedTicket, loadTicket, sendRefusedAgain, takeMoney } from './cashier.ts';
import type { Trouble } from './printers.ts';
import { several } from './sale.ts';
import type { Till } from './till.ts';
import type { Story } from './trial.ts';
import { checkPaidOnce, moveGuests } from './waiter.ts';
import type { World } from './world.ts';

export const KITCHEN = {
  id: 'k',
  type: 'network' as const,
  name: 'Küche',
  address: 'kitchen',
  categoryIds: ['warme-kueche'],
};
export const BAR = { id: 'b', type: 'network' as const, name: 'Bar', address: 'bar', categoryIds: ['heissgetraenke'] };
/** Where guests sit down. */
const PLACES = ['1', '2', '4', '6', '11', 'Bar 1/2'];
const MENU = ['tagessuppe', 'kaesewaehe', 'espresso'];
const TROUBLES: (Trouble | undefined)[] = [undefined, undefined, undefined, 'off', 'busy', 'slow', 'paperOut'];
/** Longer than any request is on its way: what did not arrive by then never will. */
export const PATIENCE = [61_000, 90_000] as const;

type By = 'first' | 'second' | 'handheld';

/** What guests order at once. The kitchen finds each dish by its note. */
interface Round {
  by: By;
  dishes: { product: string; note: string }[];
  orderedAt?: number;
  /** Somebody has begun to type it in. */
  isBegun?: true;
  /** Staff were told that the kitchen has to hear of it from them, or the register was off for too long to print it. */
  isTold?: true;
}

interface Table {
  number: string;
  rounds: Round[];
  paysAt: By;
  /** How often the guests, or some of their dishes, may still go to another table. */
  moves: number;
  isMoving?: boolean;
  /** The register died while it moved something: nobody told the kitchen's record. */
  isCutOff?: true;
  /** Of all payments that were tried. */
  keys: Set<string>;
}

const notesOf = ({ rounds }: Table): string[] => rounds.flatMap(({ dishes }) => dishes.map(({ note }) => note));
/** Wherever the guests sit by now. */
const ticketsOf = ({ orders }: Till['shop'], table: Table): Order[] =>
  orders.filter(({ items }) => items.some(({ note }) => notesOf(table).includes(note ?? '')));
const isUnpaid = ({ ticketStatus }: Order): boolean => ticketStatus === 'SAVED';

/** Whether the service has what was ordered. */
const hasArrived = (shop: Till['shop'], table: Table, { dishes: [first] }: Round): boolean =>
  ticketsOf(shop, table).some(({ items }) => items.some(({ note }) => note === first?.note));

function isWaiting({ register }: Till, words: string): boolean {
  const { queue, failed } = register.useOfflineQueueStore.getState();
  return [...queue, ...failed].some(({ url, data }) => `${url}${JSON.stringify(data ?? '')}`.includes(words));
}

/** A device without printer and without network trouble. */
function orderByHandheld({ shop }: Till, table: Table, { dishes }: Round): void {
  const [staff] = shop.staff;
  const ticket = ticketsOf(shop, table).find(isUnpaid);
  const before = (ticket?.items ?? []).map((line): SentLine => ({ ...line, lineSubtotalCents: line.lineGrossCents }));
  const items = [...before, ...dishes.map(({ product, note }) => ({ ...lineOf(shop, product), note }))];
  const tableNumber = ticket?.tableNumber ?? table.number;
  const body = { orderId: ticket?.id, tableNumber, fulfillmentType: 'DINE_IN', items };
  if (staff) takeTicket(shop, { staff, device: 'handheld', replay: false }, body);
}

/** Answers whatever the register says; what did not print is printed again. */
function readAlerts(till: Till, round?: Round): void {
  dropChangedTicket(till);
  const { register } = till;
  for (const { id, text, buttons } of register.useNoticeStore.getState().alerts) {
    if (round && text.includes('wird kein Küchen-/Bar-Bon gedruckt')) round.isTold = true;
    register.pressAlertButton(id, buttons.at(-1));
  }
}

async function order(till: Till, table: Table, round: Round): Promise<void> {
  const { register, shop } = till;
  const cart = register.useCartStore.getState;
  const ticket = ticketsOf(shop, table).find(isUnpaid);
  cart().clearCart();
  if (ticket && !(await loadTicket(till, ticket.id))) return;
  for (const { product, note } of round.dishes) {
    addToCart(till, [product]);
    cart().updateItemNote(cart().items.length - 1, note);
  }
  cart().setFulfillmentType('DINE_IN');
  cart().setTableNumber(ticket?.tableNumber ?? table.number);
  await register.handleSaveAsTicket();
  readAlerts(till, round);
  // Somebody else serves the table.
  if (cart().items.length && till.world.chance(0.5)) await register.useAuthStore.getState().logout();
}

/** Takes the guests, or one of their dishes, to another table. */
async function move(till: Till, table: Table, { id }: Order): Promise<void> {
  const { register } = till;
  table.isMoving = true;
  const visit = register.createTablesVisit();
  const leave = visit.open();
  await visit.reload();
  const record = register.useTableListStore.getState().tables.find(({ orderId }) => orderId === id);
  if (record?.canServe === false) await register.useAuthStore.getState().logout();
  else if (record) {
    table.moves -= 1;
    await moveGuests(till, visit, record);
  }
  leave();
  void register.ownMovesEnded().then(() => {
    table.isMoving = false;
  });
}

async function pay(till: Till, table: Table, ticket: Order): Promise<void> {
  const { register, pause } = till;
  // A payment that waits for the network would bring moved dishes back.
  table.moves = 0;
  register.useCartStore.getState().clearCart();
  if (!(await loadTicket(till, ticket.id))) return;
  if (register.useCartStore.getState().getSettleBlockReason()) return;
  let isPaid = false;
  await takeMoney(
    till,
    [],
    (key) => table.keys.add(key),
    (orderId, info) => {
      isPaid = true;
      register.handlePaymentSuccess(orderId, info);
    },
  );
  if (!isPaid) return;
  await pause(5000, 60000);
  register.handleReceiptDone();
}

/** So long after an order a register that was off prints it; a little less, since its clock runs on meanwhile. */
const STILL_PRINTED_MS = 5_400_000;

/** Sets up what the register does by itself for the kitchen. */
export function followShop({ register, shop, pause, signedIn }: Till, isForOthers: boolean, onCheck: () => void): void {
  const { useAuthStore } = register;
  shop.features.coursePrintSplit = false;
  void register.setAutoPrintChannelEnabled('quindle', isForOthers);
  register.setRemoteChangePrint((id) => void register.maybeAutoPrintRemoteTicketDelta(id));
  register.setMissedTicketTest(register.isMissedTicket);
  register.setAutomaticReprint((id) => void register.repeatAutoPrint(id));
  register.onSocketConnected(
    () =>
      void register
        .onSocketConnectedCatchUp()
        .then(register.finishEarlierMoves)
        .then(() => register.offerDueLines()),
  );
  register.onSocketConnected(() => void register.printMissedTickets());
  register.onNewOrder(register.receiveNewOrder);
  register.onOrderUpdated(register.receiveOrderUpdate);
  register.onKdsChanged(register.receiveKitchenChange);
  // Rarer than in a shop, or nothing else would ever happen.
  const check = async () => {
    for (;;) {
      await signedIn();
      onCheck();
      await register.fetchAndCheckOrders();
      await pause(300_000, 600_000);
    }
  };
  void check();
  const connect = () => register.connectSocket('token');
  if (useAuthStore.getState().isLoggedIn) connect();
  useAuthStore.subscribe(({ isLoggedIn }, before) => {
    if (isLoggedIn === before.isLoggedIn) return;
    if (isLoggedIn) connect();
    else register.disconnectSocket();
  });
}

/** Printers fail and recover, each at its own time. */
export async function playTroubles({ printers, pause, world }: Till, isOver: () => boolean): Promise<void> {
  while (!isOver()) {
    await pause(1000, 300_000);
    const printer = world.chance(0.5) ? printers.kitchen : printers.bar;
    const trouble = TROUBLES[world.between(0, TROUBLES.length - 1)];
    if (trouble === 'off' && printer.connection) continue;
    printer.setTrouble(trouble);
    world.after(world.between(1000, 120_000), () => printer.setTrouble());
  }
}

/**
 * Guests order at their tables, several times and from whoever comes by, and pay at one of two registers. Each dish comes
 * out where it is made: once, but for copies that say so.
 *
 * Either both registers print there what they save, or the first one prints for all.
 */
const kitchenTables =
  (firstPrintsForAll: boolean) =>
  (world: World): Story => {
    const pick = <Choice>(...choices: Choice[]) => choices[world.between(0, choices.length - 1)] as Choice;
    const orderers: By[] = firstPrintsForAll ? ['first', 'second', 'handheld'] : ['first', 'second'];
    const free = [...PLACES];
    const tables = several(world, 1, firstPrintsForAll ? 3 : 2, (): Table => {
      const place = `Tisch ${world.between(1, 1e9)}`;
      const number = (firstPrintsForAll && free.shift()) || place;
      const moves = firstPrintsForAll ? world.between(0, 2) : 0;
      const rounds = several(world, 1, 3, () => ({
        by: pick(...orderers),
        dishes: several(world, 1, 2, () => ({ product: pick(...MENU), note: `Gast ${world.between(1, 1e9)}` })),
      }));
      return { number, rounds, moves, paysAt: pick('first', 'second'), keys: new Set() };
    });
    let isOpen = false;
    const isServed = ({ shop }: Till, table: Table) =>
      table.rounds.every((round) => hasArrived(shop, table, round)) && !ticketsOf(shop, table).some(isUnpaid);

    /** The next thing to do for a table, if it is to be done here. */
    async function serve(till: Till, table: Table, here: By): Promise<void> {
      const { shop, register, pause } = till;
      const next = table.rounds.find((round) => !hasArrived(shop, table, round));
      const ticket = ticketsOf(shop, table).find(isUnpaid);
      if (table.isMoving && next?.by !== 'handheld') return;
      // What another register still has to send would bring moved dishes back.
      if (here === 'first' && ticket && table.moves && !table.isMoving && !next?.isBegun && world.chance(0.5))
        return move(till, table, ticket);
      if (next) {
        next.orderedAt = till.world.now();
        if (next.by === here || (next.by === 'handheld' && here === 'first')) {
          next.isBegun = true;
          till.world.note(`${next.by} orders ${next.dishes.map(({ note }) => note)}`);
        }
        if (next.by === 'handheld' && here === 'first') return orderByHandheld(till, table, next);
        if (next.by !== here || isWaiting(till, next.dishes[0]?.note ?? '')) return;
        await order(till, table, next);
        await pause(...PATIENCE);
        return;
      }
      if (!ticket || table.paysAt !== here || [...table.keys].some(register.isWaiting)) return;
      await pay(till, table, ticket);
      await pause(...PATIENCE);
    }

    async function work(till: Till, here: By): Promise<void> {
      const { register, pause, signedIn, disk } = till;
      await register.useOfflineQueueStore.getState().load();
      // A register that is new in the shop prints nothing old.
      while (!isOpen) {
        await pause(1000, 10000);
        isOpen ||= here === 'first' && disk.has('orders_seen_until_v1');
      }
      while (!tables.every((table) => isServed(till, table)))
        for (const table of tables) {
          await pause(1000, 30000);
          await signedIn();
          readAlerts(till);
          await sendRefusedAgain(till);
          if (!isServed(till, table)) await serve(till, table, here);
        }
    }

    return {
      needsRoom: true,
      setUp(till, number) {
        for (const table of number === 1 ? tables : [])
          if (table.isMoving) Object.assign(table, { isMoving: false, isCutOff: true });
        const prints = number === 1 || !firstPrintsForAll;
        till.register.usePrinterStore.setState({ printers: prints ? [KITCHEN, BAR] : [] });
        const printsForAll = firstPrintsForAll && number === 1;
        followShop(till, printsForAll, () => {
          const { sonnegg: heard = 0 } = JSON.parse(till.disk.get('orders_seen_until_v1') ?? '{}');
          const late = world.now() - STILL_PRINTED_MS;
          const isLate = ({ orderedAt = 0 }: Round) => orderedAt > heard - PATIENCE[1] && orderedAt < late;
          // Nor does it print what comes to a ticket that it never printed.
          for (const { rounds } of printsForAll ? tables : [])
            if (rounds.some(isLate)) for (const round of rounds) round.isTold = true;
        });
      },
      async live(till) {
        let isOver = false;
        void playTroubles(till, () => isOver);
        await work(till, 'first');
        isOver = true;
      },
      liveBeside: (till) => work(till, 'second'),
      async endDay(till) {
        for (const name of ['kitchen', 'bar'] as const) till.printers[name].setTrouble();
        await till.signedIn();
        // Late news, and all that the register asks about.
        for (let quietMinutes = 0; quietMinutes < 5; quietMinutes += 1) {
          await till.pause(60_000, 60_000);
          if (till.register.useNoticeStore.getState().alerts.length) quietMinutes = 0;
          readAlerts(till);
        }
      },
      check({ printers, shop }) {
        checkPaidOnce(shop, tables.flatMap(notesOf));
        const papers = [printers.kitchen, printers.bar].flatMap(({ sheets }) =>
          sheets.map(({ lines }) => lines.join('\n')),
        );
        for (const { rounds, isCutOff } of tables)
          for (const { dishes, isTold } of rounds)
            for (const { note, product } of dishes) {
              const bons = papers.filter((paper) => paper.includes(note));
              const unmarked = bons.filter((bon) => !bon.includes('Kopie'));
              if ((unmarked.length > 1 && !isCutOff) || (!bons.length && !isTold))
                throw new Error(
                  `${product} of ${note} is on ${bons.length} bons, ${unmarked.length} of them unmarked.`,
                );
            }
      },
    };
  };

/** Both registers stand in the restaurant, and share the printers of kitchen and bar. */
export const sharedKitchen = kitchenTables(false);
/** One register prints for a handheld, and for a register without printers. */
export const printingForOthers = kitchenTables(true);
