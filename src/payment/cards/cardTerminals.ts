import { create } from 'zustand';
import { sleep } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { type CardProviderLock, effectiveProviderPref, providerVisible } from '../../shop/cardProviderLock.ts';
import { selectCardProviderLock, useCardProviderLockStore } from '../../shop/cardProviderLockStore.ts';
import type { Readiness } from '../../terminals/cardDriver.ts';
import { cardDrivers } from '../../terminals/cardDrivers.ts';
import { CARD_PROVIDERS, type CardProvider } from '../../terminals/cardProviders.ts';

/*
 * Which card terminals this register can charge on. Asked at each opening of the payment dialog; until an answer is
 * there, the last one holds.
 */

/** "ASK": the cashier chooses each time. */
export type CardPreference = CardProvider | 'ASK';
const PREFERENCE_KEY = 'pos_card_provider';

interface CardTerminals {
  /** As each was found last. */
  found: Partial<Record<CardProvider, Readiness>>;
  preference: CardPreference;
}

export const useCardTerminals = create<CardTerminals>(() => ({ found: {}, preference: 'ASK' }));

async function find(provider: CardProvider): Promise<void> {
  const readiness = await cardDrivers[provider].find();
  useCardTerminals.setState(({ found }) => ({ found: { ...found, [provider]: readiness } }));
}

/** Who takes this register's cards; undefined when nobody has chosen. */
export async function storedCardPreference(): Promise<CardPreference | undefined> {
  const stored = await storage.get(PREFERENCE_KEY);
  return [...CARD_PROVIDERS, 'ASK' as const].find((each) => each === stored);
}

/** Holds for the next payment, also where the device cannot store it. */
export async function keepCardPreference(preference: CardPreference): Promise<void> {
  useCardTerminals.setState({ preference });
  await storage.set(PREFERENCE_KEY, preference);
}

async function readPreference(): Promise<void> {
  const preference = await storedCardPreference();
  if (preference) useCardTerminals.setState({ preference });
}

const LONGEST_CHECK_MS = 5000;
let firstCheck: Promise<unknown> | undefined;

/**
 * Waits until each terminal was asked for once: while only one is known, the others would be passed over. No guest waits
 * longer than this for one that does not answer.
 */
export const terminalsKnown = (): Promise<unknown> => Promise.race([firstCheck, sleep(LONGEST_CHECK_MS)]);

/** None waits for another, and the dialog waits for none. */
export function loadCardTerminals(): void {
  const checks = Promise.all(
    [...CARD_PROVIDERS.map(find), readPreference()].map((check) =>
      check.catch((error) => console.warn('[Payment] Kartenterminal nicht geprüft:', error)),
    ),
  );
  firstCheck ??= checks;
}

/** The terminals that can take a payment now, in the order in which they are offered. */
export const cardProvidersOf = ({ found }: Pick<CardTerminals, 'found'>, lock: CardProviderLock): CardProvider[] =>
  CARD_PROVIDERS.filter(
    (provider) => (found[provider]?.state ?? 'absent') !== 'absent' && providerVisible(lock, provider),
  );

const currentLock = (): CardProviderLock =>
  selectCardProviderLock(useCardProviderLockStore.getState(), useAuthStore.getState().posLocationId);

export const currentCardProviders = (): CardProvider[] => cardProvidersOf(useCardTerminals.getState(), currentLock());

/** The same for a screen. */
export function useCardProviders(): CardProvider[] {
  const terminals = useCardTerminals();
  const locationId = useAuthStore((state) => state.posLocationId);
  const lock = useCardProviderLockStore((state) => selectCardProviderLock(state, locationId));
  return cardProvidersOf(terminals, lock);
}

/** Why terminals are not ready, one line for each. */
export const useTerminalHints = (): string =>
  useCardTerminals(({ found }) =>
    Object.values(found)
      .map(({ hint }) => hint)
      .filter(Boolean)
      .join('\n'),
  );

/** The terminal to start without asking: the preferred one, else the only one. */
export function soleProvider(): CardProvider | undefined {
  const providers = currentCardProviders();
  const preference = effectiveProviderPref(currentLock(), useCardTerminals.getState().preference);
  return providers.find((provider) => provider === preference) ?? (providers.length === 1 ? providers[0] : undefined);
}
