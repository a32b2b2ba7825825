/*
 * Keeps the money that guests have paid in on cards, from the opening of an account to its
 * closing. A debit takes the amount off the balance at once and leaves a hold, which a booked sale
 * turns into a payment or which goes back by request or after its time. Top-ups arrive as lines of
 * a sale, refunds through the hold that paid. Every change of a balance passes through one
 * function, which also writes the entry and tells registers. Old holds are ended when a request
 * comes in, not by a timer, so code that relies on a hold must end them first.
 */
import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Order, Payment } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import { holderOf, type NewCard, openAccountOf, openTabOf, readNewCard, refuseWithoutPin } from './guestCards.ts';

/** Something that changed a card's balance, or its settings. */
interface CardEntry {
  id: string;
  createdAt: string;
  type: 'PAYMENT' | 'TOPUP' | 'RELEASE' | 'PAYOUT' | 'SETTING' | 'REFUND';
  /** Of a payment that is held. */
  holdId?: string;
  userName: string;
  /**
   * Signed as the balance sees it: below zero for PAYMENT and PAYOUT, zero for SETTING.
   */
  amountCents: number;
}

/** What a guest has paid in on a card. */
export interface CardAccount {
  id: string;
  cardUid: string;
  firstName: string;
  lastName: string;
  /**
   * Money on hold is already gone from it. It can fall below zero, as far as the credit limit lets
   * a debit go.
   */
  balanceCents: number;
  allowNegative: boolean;
  creditLimitCents: number;
  entries: CardEntry[];
  /** The card is free for another guest. */
  closed?: true;
}

/** Money that has left an account for a sale. A booking turns it into a payment; else it goes back. */
export interface CardHold {
  id: string;
  /** Of the register: the same request never takes money twice. */
  clientKey: string;
  accountId: string;
  /**
   * After the booking this is what the sale took, tip included, which can be less than was held.
   */
  amountCents: number;
  /** What was asked for, where the sale needed less. */
  askedCents?: number;
  /** Epoch milliseconds. */
  heldAt?: number;
  /**
   * HELD leads to one of the other two, and neither leads back.
   */
  state: 'HELD' | 'RELEASED' | 'PAID';
}

const HOLD_MS = 72 * 3_600_000;
/**
 * The most that one payout may take: 2000 francs.
 */
const MOST_CENTS = 200_000;

/**
 * Splits at spaces and takes the first two words, so a double name needs a hyphen. A limit above
 * zero also allows the minus.
 */
const account = (id: string, cardUid: string, name: string, balanceCents: number, creditLimitCents = 0) => {
  const [firstName = '', lastName = ''] = name.split(' ');
  const about = { balanceCents, allowNegative: creditLimitCents > 0, creditLimitCents };
  return { id, cardUid, firstName, lastName, ...about, entries: [] };
};

export const cardAccounts: CardAccount[] = [
  account('card-anneliese', '04A17C5200E381', 'Anneliese Baumgartner-Schürch', 3000),
  account('card-luca', '04A17C5200E382', 'Luca Ferrari', 0),
  account('card-verena', '04A17C5200E383', 'Verena Odermatt', 1000, 2000),
];

/**
 * What a debit may take: a balance of 1000 with a limit of 2000 gives 3000. The limit counts only
 * while a minus is allowed.
 */
const availableCents = ({ balanceCents, allowNegative, creditLimitCents }: Omit<CardAccount, 'entries'>): number =>
  balanceCents + (allowNegative ? creditLimitCents : 0);

const findOpen = (shop: Shop, accountId: string): CardAccount => {
  const found = shop.cardAccounts.find(({ id, closed }) => !closed && id === accountId);
  if (!found) throw new Refusal(404, 'card_account_not_found');
  return found;
};

/** A closed account still takes back what was held of it. */
const accountOf = (shop: Shop, { accountId }: CardHold) => shop.cardAccounts.find(({ id }) => id === accountId);

/** Moves money on an account, tells all registers, and notes it. */
function move(shop: Shop, owner: CardAccount, entry: Omit<CardEntry, 'id' | 'createdAt'>): void {
  // The balance and the entry are changed before the event goes out, so that whoever reads the
  // account on hearing it finds the new state.
  owner.balanceCents += entry.amountCents;
  owner.entries.unshift({ id: shop.id(), createdAt: new Date(shop.now()).toISOString(), ...entry });
  shop.events.emit('customer-card-balance:updated', { id: owner.id });
}

const SERVICE = 'System';

function release(shop: Shop, hold: CardHold, userName = SERVICE): void {
  // Does not look at the state, so callers must make sure that the hold is HELD. Marking it is
  // what keeps the next round from paying the same money back again.
  hold.state = 'RELEASED';
  const owner = accountOf(shop, hold);
  if (owner) move(shop, owner, { type: 'RELEASE', userName, amountCents: hold.amountCents });
}

/** What no booking has claimed for three days goes back. */
export function endOldHolds(shop: Shop): void {
  // Exactly 72 hours is enough. A hold without a time is left alone.
  for (const hold of shop.cardHolds)
    if (hold.state === 'HELD' && hold.heldAt !== undefined && shop.now() - hold.heldAt >= HOLD_MS) release(shop, hold);
}

/** Nothing is moved twice under one key. But not each service says again what came of it. */
function refuseKnown({ habits }: Shop): void {
  if (habits.knownKey === 'refuses') throw new Refusal(409, 'idempotency_conflict');
}

interface Asked {
  amountCents?: number;
  clientKey?: string;
}

function debit(shop: Shop, staff: StaffMember, accountId: string, body: Asked = {}) {
  // Looks among closed accounts too, since a repeated request may arrive after the closing and
  // still gets its answer. New money is refused for them further down.
  const found = shop.cardAccounts.find(({ id }) => id === accountId);
  if (!found) throw new Refusal(404, 'card_account_not_found');
  const { clientKey } = body;
  if (!clientKey) throw new Refusal(400, 'invalid_request');
  let hold = shop.cardHolds.find((known) => known.clientKey === clientKey);
  // The amount first asked for counts. If 5000 were held and the sale took 4300, a repeat with
  // 5000 must still fit, though the hold now says 4300.
  if (hold && (hold.askedCents ?? hold.amountCents) !== body.amountCents)
    throw new Refusal(409, 'idempotency_conflict');
  if (hold) refuseKnown(shop);
  else {
    const amountCents = wholeNumber(body.amountCents, 'amountCents');
    if (found.closed) throw new Refusal(404, 'card_account_not_found');
    if (amountCents <= 0) throw new Refusal(400, 'invalid_amount');
    // The whole available amount may be taken, down to zero.
    if (amountCents > availableCents(found))
      throw new Refusal(409, 'card_balance_insufficient', { availableCents: availableCents(found) });
    hold = { id: shop.id(), clientKey, accountId, amountCents, heldAt: shop.now(), state: 'HELD' };
    shop.cardHolds.push(hold);
    // The money leaves now, so that a second sale cannot spend it as well. From a balance of 1000
    // with a limit of 2000, a debit of 2500 leaves -1500 and 500 available.
    move(shop, found, { type: 'PAYMENT', holdId: hold.id, userName: staff.name, amountCents: -amountCents });
  }
  // A repeat gets its old hold but the account as it stands now.
  return { holdId: hold.id, amountCents: hold.amountCents, account: recordOf(found) };
}

/** As registers see it in their lists. */
function recordOf({ entries: _, closed: __, ...found }: CardAccount) {
  return { ...found, availableCents: availableCents(found) };
}

const recordWithEntries = (shop: Shop, found: CardAccount) => ({
  ...recordOf(found),
  entries: found.entries.map(({ holdId, ...entry }) => {
    // The status is read from the hold each time, so an old entry turns from HELD to PAID without
    // being rewritten. Entries without a hold go out as they are.
    const hold = shop.cardHolds.find(({ id }) => id === holdId);
    return hold ? { ...entry, status: hold.state } : entry;
  }),
});

const isCardPayment = ({ paymentType }: Pick<Payment, 'paymentType'>) => paymentType.code === 'CUSTOMER_CARD';

/** Only money that is held for a sale can pay it. */
export function refuseWithoutHold(shop: Shop, payment: Payment): void {
  if (!isCardPayment(payment)) return;
  // Comes before the search, so that a hold past its time goes back to the card and cannot pay.
  endOldHolds(shop);
  const hold = shop.cardHolds.find(({ id }) => id === payment.reference);
  // The tip is part of the hold: a payment of 4000 with a tip of 200 needs a hold of exactly 4200.
  if (hold?.state !== 'HELD' || hold.amountCents !== payment.amountCents + payment.tipCents)
    throw new Refusal(400, 'customer_card_hold_missing');
}

interface CardBalance {
  name: string;
  paidCents: number;
  toppedUpCents: number;
  balanceCents: number;
}

/**
 * Takes the balance as it is at the call, so any movement must come first. The amounts passed in
 * replace the zeros.
 */
const balanceAfter = (owner: CardAccount, moved: Partial<CardBalance>): CardBalance => ({
  name: holderOf(owner),
  paidCents: 0,
  toppedUpCents: 0,
  balanceCents: owner.balanceCents,
  ...moved,
});

/** The holds of a booked sale are its payments now. The answer says what is left on the cards. */
export function spendHolds(shop: Shop, payments: Payment[]): { customerCardBalances?: CardBalance[] } {
  const customerCardBalances = payments.filter(isCardPayment).flatMap(({ reference, amountCents, tipCents }) => {
    const hold = shop.cardHolds.find(({ id }) => id === reference);
    const owner = hold && accountOf(shop, hold);
    // A payment whose hold or account is not found is passed over and has no balance in the
    // answer.
    if (!hold || !owner) return [];
    hold.state = 'PAID';
    const paidCents = amountCents + tipCents;
    // From 5000 held, a payment of 4000 with a tip of 300 leaves 700 to go back.
    const restCents = hold.amountCents - paidCents;
    // What the sale did not need stays on the card.
    if (restCents) move(shop, owner, { type: 'RELEASE', userName: SERVICE, amountCents: restCents });
    // Must come before the next line, which overwrites the amount that a repeated debit is
    // compared with.
    hold.askedCents = hold.amountCents;
    hold.amountCents = paidCents;
    return balanceAfter(owner, { paidCents });
  });
  return customerCardBalances.length ? { customerCardBalances } : {};
}

/**
 * The account id may contain hyphens, as the group takes all up to the last hyphen with digits:
 * "giftcard-topup-card-luca-1" gives "card-luca".
 */
const TOPUP = /^giftcard-topup-(.+)-\d+$/;
export const isTopup = ({ productId }: { productId?: string | null | undefined }): boolean =>
  TOPUP.test(productId ?? '');

/** Puts what a sale has topped up on the cards. What finds its card closed is paid and not credited: the answer names it. */
function creditTopups(
  shop: Shop,
  staff: StaffMember,
  order: Order,
): { customerCardBalances?: CardBalance[]; customerCardTopup?: { problems: object[] } } {
  const topups = order.items.filter(isTopup);
  if (!topups.length) return {};
  const balances: CardBalance[] = [];
  const problems: object[] = [];
  for (const { id: lineId, productId, lineGrossCents } of topups) {
    const accountId = TOPUP.exec(productId ?? '')?.[1];
    const owner = shop.cardAccounts.find(({ id, closed }) => !closed && id === accountId);
    if (owner) {
      move(shop, owner, { type: 'TOPUP', userName: staff.name, amountCents: lineGrossCents });
      balances.push(balanceAfter(owner, { toppedUpCents: lineGrossCents }));
    } else problems.push({ lineId, productId, reason: 'card_account_not_found' });
  }
  // Also set to zero when all went well. A sale without top-ups returns earlier and is not
  // touched.
  order.uncreditedTopups = problems.length;
  return { customerCardTopup: { problems }, ...(balances.length && { customerCardBalances: balances }) };
}

/** What a booked sale did to guests' cards: they have paid for it, or it has put money on them. */
export function moveOnCards(shop: Shop, staff: StaffMember, order: Order): object {
  // Payments come before top-ups. A card that does both is listed twice, and its later balance is
  // the one that holds.
  const paid = spendHolds(shop, order.payments);
  const toppedUp = creditTopups(shop, staff, order);
  const customerCardBalances = [paid, toppedUp].flatMap((moved) => moved.customerCardBalances ?? []);
  // The joined list stands after the spread, because it has to replace the one that knows top-ups
  // alone.
  return { ...toppedUp, ...(customerCardBalances.length && { customerCardBalances }) };
}

/** Whether the card that has paid takes nothing back any more. */
export function isCardClosed(shop: Shop, { reference }: Payment): boolean {
  // A payment whose hold is unknown counts as not closed.
  const hold = shop.cardHolds.find(({ id }) => id === reference);
  return !!hold && accountOf(shop, hold)?.closed === true;
}

/** A part of what a card has paid goes back on it. */
export function creditCard(shop: Shop, { reference }: Payment, amountCents: number): void {
  // The payment's reference leads to the hold and from there to the account. The hold itself stays
  // as it is, and the amount is not compared with it, so the caller has to keep within what was
  // paid.
  const hold = shop.cardHolds.find(({ id }) => id === reference);
  const owner = hold && accountOf(shop, hold);
  if (owner) move(shop, owner, { type: 'REFUND', userName: SERVICE, amountCents });
}

export function serveCardAccounts(app: FastifyInstance, shop: Shop): void {
  type ById<Body = unknown> = { Params: { id: string }; Body: Body };
  const path = '/pos/customer-card-accounts';
  // Runs before the handlers of all paths that begin this way, so that balances they show or test
  // already include expired holds.
  app.addHook('onRequest', async ({ url }) => {
    if (url.startsWith(path)) endOldHolds(shop);
  });

  app.get<{ Querystring: { q?: string } }>(path, ({ query: { q = '' } }) =>
    shop.cardAccounts
      .filter((each) => !each.closed && `${holderOf(each)} ${each.cardUid}`.toLowerCase().includes(q.toLowerCase()))
      .map((each) => recordOf(each)),
  );
  app.get<{ Params: { uid: string } }>(`${path}/by-uid/:uid`, ({ params }) => {
    const found = openAccountOf(shop, params.uid);
    if (!found) throw new Refusal(404, 'card_account_not_found');
    return recordOf(found);
  });
  app.get<ById>(`${path}/:id`, ({ params }) => recordWithEntries(shop, findOpen(shop, params.id)));
  app.post<{ Body: NewCard }>(path, ({ body }) => {
    const guest = readNewCard(body);
    // A card serves one purpose at a time: an open account or an open tab bars a new account on
    // it.
    if (openAccountOf(shop, guest.cardUid)) throw new Refusal(409, 'card_account_exists');
    const tab = openTabOf(shop, guest.cardUid);
    if (tab) throw new Refusal(409, 'card_in_use_as_tab', { holder: holderOf(tab) });
    const opened = { id: shop.id(), ...guest, balanceCents: 0, allowNegative: false, creditLimitCents: 0, entries: [] };
    shop.cardAccounts.push(opened);
    shop.events.emit('customer-card-balance:updated', { id: opened.id });
    return recordWithEntries(shop, opened);
  });
  app.put<ById<{ allowNegative?: boolean; creditLimitCents?: number; pin?: string }>>(
    `${path}/:id/credit`,
    ({ params, body, staff }) => {
      const found = findOpen(shop, params.id);
      refuseWithoutPin(staff, body?.pin);
      const { allowNegative = false, creditLimitCents = 0 } = body;
      // From 1 to 1000 francs, and tested only where a minus is allowed. Without it the limit is
      // stored as zero.
      if (allowNegative && (creditLimitCents < 100 || creditLimitCents > 100_000))
        throw new Refusal(400, 'credit_limit_invalid');
      Object.assign(found, { allowNegative, creditLimitCents: allowNegative ? creditLimitCents : 0 });
      // Moves nothing, but leaves an entry with the name of the staff member and tells registers.
      move(shop, found, { type: 'SETTING', userName: staff.name, amountCents: 0 });
      return { success: true };
    },
  );
  app.post<ById<Asked & { pin?: string }>>(`${path}/:id/payout`, ({ params, body, staff }) => {
    const found = findOpen(shop, params.id);
    const { clientKey } = body ?? {};
    if (!clientKey) throw new Refusal(400, 'invalid_request');
    // Comes before the PIN, so that a register that missed the answer can ask again without a
    // second payout. The same key with another amount is a conflict.
    const known = shop.cardPayouts.find((payout) => payout.clientKey === clientKey);
    if (known && known.amountCents !== body.amountCents) throw new Refusal(409, 'idempotency_conflict');
    if (known) {
      refuseKnown(shop);
      return { success: true };
    }
    refuseWithoutPin(staff, body.pin);
    const amountCents = wholeNumber(body.amountCents, 'amountCents');
    if (amountCents <= 0 || amountCents > MOST_CENTS) throw new Refusal(400, 'invalid_amount');
    // Compared with the balance and not with what is available: a credit limit can be spent but
    // not paid out in cash. The answer gives zero where the balance is below it.
    if (amountCents > found.balanceCents)
      throw new Refusal(409, 'card_balance_insufficient', { availableCents: Math.max(0, found.balanceCents) });
    shop.cardPayouts.push({ clientKey, amountCents });
    move(shop, found, { type: 'PAYOUT', userName: staff.name, amountCents: -amountCents });
    const at = new Date(shop.now()).toISOString();
    // The cash leaves the drawer, so the cash book gets the same negative amount as the card.
    shop.cashBook.push({ at, amountCents: -amountCents, reason: `Entnahme: Kundenkarte ${holderOf(found)}` });
    return { success: true };
  });
  app.post<ById<{ pin?: string }>>(`${path}/:id/close`, ({ params, body, staff }) => {
    const found = findOpen(shop, params.id);
    refuseWithoutPin(staff, body?.pin);
    // Held money could still come back, so it has to be settled before the balance is judged.
    if (shop.cardHolds.some(({ accountId, state }) => accountId === found.id && state === 'HELD'))
      throw new Refusal(409, 'card_hold_open');
    // A minus bars the closing just as a plus does.
    if (found.balanceCents) throw new Refusal(409, 'card_balance_not_zero');
    // The account stays in the list, where payments made with it can still find it.
    found.closed = true;
    shop.events.emit('customer-card-balance:updated', { id: found.id });
    return { success: true };
  });
  app.post<ById<Asked>>(`${path}/:id/debit`, ({ params, body, staff }) => debit(shop, staff, params.id, body));
  app.post<ById>('/pos/customer-card-holds/:id/release', ({ params, staff }) => {
    // This path does not begin like the others, so the hook does not cover it.
    endOldHolds(shop);
    const hold = shop.cardHolds.find(({ id }) => id === params.id);
    if (!hold) throw new Refusal(404, 'hold_not_found');
    if (hold.state !== 'HELD') throw new Refusal(409, 'hold_closed');
    release(shop, hold, staff.name);
    return { success: true };
  });
}
