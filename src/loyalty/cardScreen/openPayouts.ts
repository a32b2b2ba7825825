import { wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { uuid } from '../../platform/uuid.ts';
import type { AccountWithEntries } from '../balanceAccounts.ts';

/*
 * Payouts of which nobody knows whether the service has booked them: a request may still be on its way, also when the
 * register was started anew meanwhile. Asked for again under its key, the money leaves the books once, as it leaves the drawer.
 */

interface OpenPayout {
  key: string;
  accountId: string;
  amountCents: number;
  /** When it was last asked for. */
  at: number;
  /** Movements of the account that were known before: a new one of the amount is this payout. */
  known: string[];
}

/** After this, no request is on its way any more. */
const OPEN_MS = 600_000;

const openPayouts = storedList<OpenPayout>('card_payout_open_v1', (stored) => {
  const { key, accountId, amountCents, at, known } = fieldsOf(stored);
  const named = { key: filledText(key), accountId: filledText(accountId) };
  if (!named.key || !named.accountId) return undefined;
  const entries = Array.isArray(known) ? known.map(String) : [];
  return {
    key: named.key,
    accountId: named.accountId,
    amountCents: wholeCents(amountCents),
    at: wholeCents(at),
    known: entries,
  };
});

/** The key for a payout, which is on disk then: while its outcome is open, the same one for the same account and amount. */
export async function keyForPayout({ id, entries }: AccountWithEntries, amountCents: number): Promise<string> {
  const isSame = (payout: OpenPayout) => payout.accountId === id && payout.amountCents === amountCents;
  const open = (await openPayouts.read()).find(isSame);
  const known = open?.known ?? entries.map((entry) => entry.id);
  const payout = { key: open?.key ?? uuid(), accountId: id, amountCents, at: now(), known };
  await openPayouts.change((payouts) => [...payouts.filter(({ key }) => key !== payout.key), payout]);
  return payout.key;
}

/** It is booked, and the guest has the money. */
export async function settlePayout(key: string): Promise<void> {
  await openPayouts.change((payouts) => payouts.filter((payout) => payout.key !== key));
}

/**
 * The account was read: settles what its movements show as booked, and what they would show by now. Only a look at them
 * ends a payout, however long the service could not be reached.
 */
export function settleShownPayouts({ id, entries }: AccountWithEntries): void {
  const since = now() - OPEN_MS;
  const isShown = ({ amountCents, known }: OpenPayout) =>
    entries.some((entry) => entry.type === 'PAYOUT' && entry.amountCents === -amountCents && !known.includes(entry.id));
  void openPayouts.change((payouts) =>
    payouts.filter((payout) => payout.accountId !== id || (payout.at > since && !isShown(payout))),
  );
}
