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
  const since = now() - OPEN_MS;
  const open = (await openPayouts.read()).find(
    (payout) => payout.accountId === id && payout.amountCents === amountCents && payout.at > since,
  );
  if (open) return open.key;
  const payout = { key: uuid(), accountId: id, amountCents, at: now(), known: entries.map((entry) => entry.id) };
  await openPayouts.change((payouts) => [...payouts.filter(({ at }) => at > since), payout]);
  return payout.key;
}

/** It is booked, and the guest has the money. */
export async function settlePayout(key: string): Promise<void> {
  await openPayouts.change((payouts) => payouts.filter((payout) => payout.key !== key));
}

/** Settles what the account's movements show as booked. */
export async function settleShownPayouts({ id, entries }: AccountWithEntries): Promise<void> {
  const isShown = ({ accountId, amountCents, known }: OpenPayout) =>
    accountId === id &&
    entries.some((entry) => entry.type === 'PAYOUT' && entry.amountCents === -amountCents && !known.includes(entry.id));
  // Unread, they stay open, which costs nothing.
  const open = await openPayouts.read().catch(() => []);
  if (open.some(isShown)) await openPayouts.change((payouts) => payouts.filter((payout) => !isShown(payout)));
}
