import { wholeCents } from '../money.ts';
import { type Fields, fieldsOf, textOf } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import { errorCodeOf, statusOf } from '../service/apiFailure.ts';

/** What a guest has paid in on a card. All of it is worked out by the service. */
export interface BalanceAccount {
  id: string;
  cardUid: string;
  firstName: string;
  lastName: string;
  /** Negative when the guest owes it. */
  balanceCents: number;
  /** What the card can pay now; 0 or less: nothing. */
  availableCents: number;
  allowNegative: boolean;
  /** How far below zero it may go. */
  creditLimitCents: number;
}

/** Money that has left a card for a sale. The booking turns it into a payment; released, it goes back. */
export interface CardHold {
  holdId: string;
  amountCents: number;
  /** What is left on the card; null when the service did not say. */
  balanceAfterCents: number | null;
}

export const holderOf = ({ firstName, lastName }: Pick<BalanceAccount, 'firstName' | 'lastName'>): string =>
  `${firstName} ${lastName}`.trim();

const readAccount = (account: Fields): BalanceAccount => ({
  id: textOf(account.id),
  cardUid: textOf(account.cardUid),
  firstName: textOf(account.firstName),
  lastName: textOf(account.lastName),
  balanceCents: wholeCents(account.balanceCents),
  availableCents: wholeCents(account.availableCents),
  allowNegative: account.allowNegative === true,
  creditLimitCents: wholeCents(account.creditLimitCents),
});

/** The account of a card; null when it has none. */
export async function findBalanceAccountByUid(cardUid: string): Promise<BalanceAccount | null> {
  try {
    const { data } = await api.get(`/pos/customer-card-accounts/by-uid/${encodeURIComponent(cardUid)}`);
    return readAccount(fieldsOf(data));
  } catch (error) {
    if (statusOf(error) === 404 && errorCodeOf(error) === 'card_account_not_found') return null;
    throw error;
  }
}

/** Holds an amount on a card. However often it is asked for under one key, it is held once. */
export async function debitCardBalance(accountId: string, amountCents: number, clientKey: string): Promise<CardHold> {
  const path = `/pos/customer-card-accounts/${encodeURIComponent(accountId)}/debit`;
  const { data } = await api.post(path, { amountCents, clientKey }, { unclearIsNoAnswer: true });
  const hold = fieldsOf(data);
  const holdId = textOf(hold.holdId);
  if (!holdId) throw new Error('The service did not name the hold.');
  const { balanceCents } = fieldsOf(hold.account);
  return {
    holdId,
    amountCents: wholeCents(hold.amountCents),
    balanceAfterCents: typeof balanceCents === 'number' ? balanceCents : null,
  };
}
