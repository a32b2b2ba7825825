import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { francs, html } from '../html.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Payment } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';

/** What a guest has paid in on a card. */
export interface CardAccount {
  id: string;
  cardUid: string;
  firstName: string;
  lastName: string;
  balanceCents: number;
  allowNegative: boolean;
  creditLimitCents: number;
}

/** Money that has left an account for a sale. A booking turns it into a payment; else it goes back. */
export interface CardHold {
  id: string;
  /** Of the register: the same request never takes money twice. */
  clientKey: string;
  accountId: string;
  amountCents: number;
  state: 'HELD' | 'RELEASED' | 'PAID';
}

const account = (id: string, cardUid: string, name: string, balanceCents: number, creditLimitCents = 0) => {
  const [firstName = '', lastName = ''] = name.split(' ');
  return { id, cardUid, firstName, lastName, balanceCents, allowNegative: creditLimitCents > 0, creditLimitCents };
};

export const cardAccounts: CardAccount[] = [
  account('card-anneliese', '04A17C5200E381', 'Anneliese Baumgartner-Schürch', 3000),
  account('card-luca', '04A17C5200E382', 'Luca Ferrari', 0),
  account('card-verena', '04A17C5200E383', 'Verena Odermatt', 1000, 2000),
];

const availableCents = ({ balanceCents, allowNegative, creditLimitCents }: CardAccount): number =>
  balanceCents + (allowNegative ? creditLimitCents : 0);

const withAvailable = (found: CardAccount) => ({ ...found, availableCents: availableCents(found) });

const accountOf = (shop: Shop, { accountId }: CardHold) => shop.cardAccounts.find(({ id }) => id === accountId);

function debit(shop: Shop, accountId: string, body: { amountCents?: number; clientKey?: string } = {}) {
  const found = shop.cardAccounts.find(({ id }) => id === accountId);
  if (!found) throw new Refusal(404, 'card_account_not_found');
  const { clientKey } = body;
  if (!clientKey) throw new Refusal(400, 'invalid_request');
  let hold = shop.cardHolds.find((known) => known.clientKey === clientKey);
  if (!hold) {
    const amountCents = wholeNumber(body.amountCents, 'amountCents');
    if (amountCents <= 0) throw new Refusal(400, 'invalid_amount');
    if (amountCents > availableCents(found))
      throw new Refusal(409, 'card_balance_insufficient', { availableCents: availableCents(found) });
    hold = { id: shop.id(), clientKey, accountId, amountCents, state: 'HELD' };
    shop.cardHolds.push(hold);
    found.balanceCents -= amountCents;
  }
  return { holdId: hold.id, amountCents: hold.amountCents, account: withAvailable(found) };
}

const isCardPayment = ({ paymentType }: Pick<Payment, 'paymentType'>) => paymentType.code === 'CUSTOMER_CARD';

/** Only money that is held for a sale can pay it. */
export function refuseWithoutHold(shop: Shop, payment: Payment): void {
  if (!isCardPayment(payment)) return;
  const hold = shop.cardHolds.find(({ id }) => id === payment.reference);
  if (hold?.state !== 'HELD' || hold.amountCents !== payment.amountCents + payment.tipCents)
    throw new Refusal(400, 'customer_card_hold_missing');
}

/** The holds of a booked sale are its payments now. The answer says what is left on the cards. */
export function spendHolds(shop: Shop, payments: Payment[]): { customerCardBalances?: object[] } {
  const customerCardBalances = payments.filter(isCardPayment).flatMap(({ reference, amountCents, tipCents }) => {
    const hold = shop.cardHolds.find(({ id }) => id === reference);
    const owner = hold && accountOf(shop, hold);
    if (!hold || !owner) return [];
    hold.state = 'PAID';
    const paidCents = amountCents + tipCents;
    // What the sale did not need stays on the card.
    owner.balanceCents += hold.amountCents - paidCents;
    hold.amountCents = paidCents;
    const name = `${owner.firstName} ${owner.lastName}`;
    return { name, paidCents, toppedUpCents: 0, balanceCents: owner.balanceCents };
  });
  return customerCardBalances.length ? { customerCardBalances } : {};
}

/** A part of what a card has paid goes back on it. */
export function creditCard(shop: Shop, { reference }: Payment, cents: number): void {
  const hold = shop.cardHolds.find(({ id }) => id === reference);
  const owner = hold && accountOf(shop, hold);
  if (owner) owner.balanceCents += cents;
}

const stateNames: Record<CardHold['state'], string> = { HELD: 'gehalten', RELEASED: 'zurück', PAID: 'bezahlt' };

export function serveCardAccounts(app: FastifyInstance, shop: Shop): void {
  app.get<{ Params: { uid: string } }>('/pos/customer-card-accounts/by-uid/:uid', ({ params }) => {
    const found = shop.cardAccounts.find(({ cardUid }) => cardUid === params.uid);
    if (!found) throw new Refusal(404, 'card_account_not_found');
    return withAvailable(found);
  });
  app.post<{ Params: { id: string }; Body: { amountCents?: number; clientKey?: string } }>(
    '/pos/customer-card-accounts/:id/debit',
    ({ params, body }) => debit(shop, params.id, body),
  );
  app.post<{ Params: { id: string } }>('/pos/customer-card-holds/:id/release', ({ params }) => {
    const hold = shop.cardHolds.find(({ id }) => id === params.id);
    if (!hold) throw new Refusal(404, 'hold_not_found');
    if (hold.state !== 'HELD') throw new Refusal(409, 'hold_closed');
    const owner = accountOf(shop, hold);
    if (owner) owner.balanceCents += hold.amountCents;
    hold.state = 'RELEASED';
    return { success: true };
  });

  shop.panels.push({
    title: 'Kundenkarten und Punkte',
    content: () =>
      html`<table>${shop.cardAccounts.map(
        (
          card,
        ) => html`<tr><td><b>${card.cardUid}</b><br>${card.firstName} ${card.lastName}${card.allowNegative && ` (Minus bis ${francs(card.creditLimitCents)})`}</td>
<td>${shop.cardHolds
          .filter(({ accountId }) => accountId === card.id)
          .slice(-4)
          .map(({ amountCents, state }) => html`${francs(amountCents)} ${stateNames[state]}<br>`)}</td>
<td class="cents">${francs(card.balanceCents)}</td></tr>`,
      )}${shop.loyalCustomers.map(({ number, name, points }) => html`<tr><td><b>${number}</b><br>${name}</td><td></td><td class="cents">${points} Punkte</td></tr>`)}</table>`,
  });
}
