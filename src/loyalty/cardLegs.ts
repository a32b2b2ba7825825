import type { PaymentLeg } from '../cart/collected/paymentLegs.ts';
import { wholeCents } from '../money.ts';
import { type BalanceAccount, holderOf } from './balanceAccounts.ts';

const atLeastZero = (cents: unknown): number => Math.max(0, wholeCents(cents));

/** What a card pays of the amount wanted. */
export const cardLegAmountCents = (cents: { wantedCents: number; availableCents: number }): number =>
  Math.min(atLeastZero(cents.wantedCents), atLeastZero(cents.availableCents));

interface HeldAmount {
  account: Pick<BalanceAccount, 'id' | 'firstName' | 'lastName'>;
  paymentType: { id: string; name?: string };
  amountCents: number;
  holdId: string;
  balanceAfterCents: number | null;
}

/** The part of a payment that a card has paid. */
export function buildCardLeg({ account, paymentType, amountCents, holdId, balanceAfterCents }: HeldAmount): PaymentLeg {
  const name = holderOf(account);
  return {
    paymentTypeId: paymentType.id,
    paymentTypeName: `${paymentType.name || 'Kundenkarte'} ${name}`.trim(),
    isCash: false,
    amountCents: atLeastZero(amountCents),
    reference: holdId,
    customerCard: { accountId: account.id, holdId, name, balanceAfterCents },
  };
}
