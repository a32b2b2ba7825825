import type { CardAccount } from '../../demo/guests/cardAccounts.ts';
import { takeMoney } from '../people/cashier.ts';
import { several, sumOf } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';
import { heldOn } from './prepaidCards.ts';

interface Topup {
  card: number;
  cents: number;
  /** Of all bookings that were tried. */
  keys: Set<string>;
  isDone: boolean;
}

/** Each amount occurs once, so that it can be told apart among the movements of a card. */
interface Payout {
  cents: number;
  /** The guest has the money. */
  isHandedOut: boolean;
}

const ANNELIESE = 0;
export const LUCA = 1;

const isBooked = ({ shop, register }: Till, { keys }: Topup): boolean =>
  shop.orders.some(({ clientId = '' }) => keys.has(clientId)) || [...keys].some(register.isWaiting);

/** Looks at a guest's card, if somebody is there who may change it, and the service answers. */
async function atCard<Result>(
  { register, shop, signedIn }: Till,
  card: number,
  work: (visit: ReturnType<Till['register']['createAccountsVisit']>, pin: string) => Promise<Result>,
): Promise<Result | undefined> {
  await signedIn();
  const { user, hasPermission, logout } = register.useAuthStore.getState();
  const pin = shop.staff.find(({ id }) => id === user?.id)?.pin;
  if (!pin || !hasPermission('pos.tab_writeoff')) {
    await logout();
    return undefined;
  }
  const visit = register.createAccountsVisit(register.createCardScan(), () => {});
  const leave = visit.cards.open();
  await visit.open(shop.cardAccounts[card]?.id ?? '');
  const result = visit.shown.getState().account ? await work(visit, pin) : undefined;
  leave();
  return result;
}

/** Takes cash for what is put on a card. */
async function topUp(topup: Topup, till: Till): Promise<void> {
  const { register } = till;
  const { getState } = register.useCartStore;
  if (!getState().items.length)
    await atCard(till, topup.card, async (visit) => visit.topUp((topup.cents / 100).toFixed(2)));
  if (!getState().items.length) {
    // Nobody pays in on a closed card.
    if (till.shop.cardAccounts[topup.card]?.closed) Object.assign(topup, { cents: 0, isDone: true });
    return;
  }
  await takeMoney(
    till,
    [],
    (key) => topup.keys.add(key),
    (orderId, info) => {
      topup.isDone = true;
      register.handlePaymentSuccess(orderId, info);
      register.handleReceiptDone();
    },
  );
}

/** Hands out cash once the register says that it was booked, or the card's movements show it. */
const payOut = (payout: Payout, till: Till): Promise<unknown> =>
  atCard(till, ANNELIESE, async (visit, pin) => {
    const { useNoticeStore } = till.register;
    const { account } = visit.shown.getState();
    const isShown = account?.entries.some(
      ({ type, amountCents }) => type === 'PAYOUT' && -amountCents === payout.cents,
    );
    visit.startForm('payout');
    while (!isShown && !payout.isHandedOut && visit.shown.getState().form) {
      useNoticeStore.setState({ alerts: [] });
      await visit.payOut((payout.cents / 100).toFixed(2), pin);
      payout.isHandedOut = useNoticeStore.getState().alerts.some(({ text }) => text.endsWith('bar ausbezahlt'));
      if (till.world.chance(0.5)) break;
      // Somebody waits until the disturbance is over.
      if (till.world.chance(0.3)) await till.pause(600_000, 1_200_000);
    }
    visit.leaveForm();
    payout.isHandedOut ||= !!isShown;
  });

/**
 * Guests pay in on their cards and take money out again, while a colleague closes a card at another register. Each balance
 * is what came in less what went out, the drawer agrees with the books, and what reached no card can be given back.
 */
export function guestBalances(world: World): Story {
  const topups = several(world, 1, 3, (): Topup => {
    const card = world.between(ANNELIESE, LUCA);
    return { card, cents: world.between(1, 40) * 500, keys: new Set(), isDone: false };
  });
  const payouts = several(world, 1, 3, () => ({ cents: 0, isHandedOut: false }));
  for (const [at, payout] of payouts.entries()) payout.cents = world.between(1, 8) * 100 + at * 5;
  const closesLuca = world.chance(0.5);
  const atFirst = [3000, 0];

  const uncredited = ({ shop }: Till) => shop.orders.filter(({ uncreditedTopups }) => uncreditedTopups);

  return {
    // What is open is noted before the service is asked.
    needsRoom: true,

    async live(till) {
      const { register, pause, signedIn } = till;
      await register.useOfflineQueueStore.getState().load();
      // What was interrupted may be in the books.
      for (const topup of topups) topup.isDone ||= isBooked(till, topup);
      for (const topup of topups)
        while (!topup.isDone) {
          await pause(1000, 60000);
          await signedIn();
          await topUp(topup, till);
          register.useNoticeStore.setState({ alerts: [] });
        }
      register.useCartStore.getState().clearCart();
      for (const payout of payouts)
        while (!payout.isHandedOut) {
          await pause(1000, 60000);
          await payOut(payout, till);
        }
    },

    async liveBeside(till) {
      const isClosed = () => till.shop.cardAccounts[LUCA]?.closed;
      for (let tries = 0; closesLuca && !isClosed() && tries < 20; tries += 1) {
        await till.pause(1000, 30000);
        await atCard(till, LUCA, async (visit, pin) => {
          if (visit.shown.getState().account?.balanceCents === 0) await visit.closeCard(pin);
        });
      }
    },

    check(till) {
      const { shop, disk } = till;
      const ofCard = (card: number, wanted: Topup[]) => wanted.filter((topup) => topup.card === card);
      const lost = uncredited(till);
      for (const [card, first] of atFirst.entries()) {
        const { id, balanceCents, firstName, entries } = shop.cardAccounts[card] as CardAccount;
        const paidIn = sumOf(ofCard(card, topups).map(({ cents }) => cents));
        const back = card === LUCA ? sumOf(lost.map(({ totalCents }) => totalCents)) : 0;
        const spent = shop.cardHolds.filter(({ accountId, state }) => accountId === id && state === 'PAID');
        const paidOut = card === ANNELIESE ? sumOf(payouts.map(({ cents }) => cents)) : 0;
        const out = paidOut + heldOn(shop, id) + sumOf(spent.map(({ amountCents }) => amountCents));
        const moved = sumOf(entries.map(({ amountCents }) => amountCents));
        if (balanceCents !== first + paidIn - back - out || balanceCents !== first + moved)
          throw new Error(`${firstName} has ${balanceCents} of ${first} + ${paidIn} - ${back} - ${out}.`);
      }
      const booked = shop.cashBook
        .filter(({ reason }) => reason.startsWith('Entnahme'))
        .map((entry) => -entry.amountCents);
      if (sumOf(booked) !== sumOf(payouts.map(({ cents }) => cents))) throw new Error(`The books say ${booked}.`);
      const noted = disk.get('topup_not_credited_v1') ?? '';
      const stuck = lost.find(({ id }) => !noted.includes(id));
      if (stuck) throw new Error(`Nobody can give ${stuck.orderNumber} back.`);
    },
  };
}
