import { isReleased, releaseCardHold } from '../../cart/collected/cardHolds.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type CardHold, debitCardBalance, getBalanceAccount } from '../../loyalty/balanceAccounts.ts';
import { wholeCents } from '../../money.ts';
import { after, type Stop } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { uuid } from '../../platform/uuid.ts';
import { currentUserId } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import {
  finishWish,
  isSince,
  type OpenWish,
  once,
  openWish,
  openWishes,
  type Ways,
} from '../../service/openChoices.ts';

/*
 * A debit whose answer got lost may have taken money off the guest's card. Asked for again, the service takes nothing more and
 * says what it holds. What no payment wants any more is found out that way too, and goes back to the card.
 */

interface Debit {
  accountId: string;
  amountCents: number;
}

const KIND = 'card debit ';

/** The one that the payment at hand may still want. */
let wanted: (Debit & { about: string }) | null = null;

/** Held, and nobody can say under which name: it can neither pay nor be given back before its time. */
const NAMELESS = '';

/** What the card shows as held since then. Only the answer to the debit names it: by now it may come. */
async function findHold({ accountId, amountCents }: Debit, wish: OpenWish): Promise<CardHold | null> {
  const account = await getBalanceAccount(accountId).catch((error) => {
    // A card that holds money cannot be closed.
    if (statusOf(error) === 404) return null;
    throw error;
  });
  const isHeld = account?.entries.some(
    ({ type, status, createdAt }) => type === 'PAYMENT' && status === 'HELD' && isSince(createdAt, wish),
  );
  if (!isHeld) return null;
  const nameless = { holdId: NAMELESS, amountCents, balanceAfterCents: null };
  return debitCardBalance(accountId, amountCents, wish.key).catch(() => nameless);
}

const waysOf = (debit: Debit): Ways<CardHold> => ({
  asksFirst: true,
  send: ({ 'Idempotency-Key': key }) => debitCardBalance(debit.accountId, debit.amountCents, key),
  look: (wish) => findHold(debit, wish),
});

function tellNameless(): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('ccb_pay_title'), t('ccb_release_failed'));
}

/**
 * Holds an amount on a card for the payment at hand, once, however often it is asked for. `take` puts the hold into the payment
 * and ends the wish, both in one step on the disk. Fails as the debit does.
 */
export async function holdOnCard(debit: Debit, take: (hold: CardHold, wish: OpenWish) => unknown): Promise<void> {
  if (wanted?.accountId !== debit.accountId || wanted.amountCents !== debit.amountCents) abandonDebit();
  const mine = wanted ?? { ...debit, about: KIND + uuid() };
  wanted = mine;
  const follow = (hold: CardHold, wish: OpenWish) => (hold.holdId === NAMELESS ? tellNameless() : take(hold, wish));
  try {
    await once(mine.about, debit, { noted: debit, ...waysOf(debit), follow });
  } finally {
    if (wanted === mine && !(await openWish(mine.about))) wanted = null;
  }
}

/** The guest pays in another way. */
export function abandonDebit(): void {
  if (!wanted) return;
  wanted = null;
  void returnAbandonedDebits();
}

async function giveBack(wish: OpenWish): Promise<void> {
  const { accountId, amountCents } = fieldsOf(wish.noted);
  await finishWish(wish, {
    ...waysOf({ accountId: textOf(accountId), amountCents: wholeCents(amountCents) }),
    follow: ({ holdId }) =>
      holdId === NAMELESS
        ? tellNameless()
        : isReleased(releaseCardHold(holdId, 'Abbuchung ohne Antwort, nicht verwendet')),
  }).catch(() => {});
}

const TRY_AGAIN_MS = 30_000;
let stopRetry: Stop = () => {};
let lastRun: Promise<void> = Promise.resolve();

const abandoned = async () => (await openWishes(KIND)).filter(({ about }) => about !== wanted?.about);

async function returnAll(): Promise<void> {
  stopRetry();
  if (!currentUserId()) return; // the next sign-in brings this up again
  for (const wish of await abandoned()) await giveBack(wish);
  if ((await abandoned()).length) stopRetry = after(TRY_AGAIN_MS, () => void returnAbandonedDebits());
}

/** Gives back what was taken for payments that went on differently, also before a restart. Never fails. */
export function returnAbandonedDebits(): Promise<void> {
  lastRun = lastRun.then(returnAll).catch((error) => console.warn('[Kundenkarte] Rückgabe fehlgeschlagen:', error));
  return lastRun;
}
