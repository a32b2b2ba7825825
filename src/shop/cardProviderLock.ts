import { isRecord, parsedJson } from '../platform/outsideData.ts';

/*
 * The service can bind a location to one provider of card terminals.
 */

/** The only provider that the location may use; null: any. */
export type CardProviderLock = 'NEXI' | null;

export const CARD_PROVIDER_LOCK_STORAGE_KEY = 'pos_card_provider_lock';

const isNexi = (provider: string): boolean => provider.trim().toUpperCase() === 'NEXI';

/** What the features answer says of the lock; undefined when it says nothing, which is not the same as null. */
export function parseCardProviderLock(features: unknown): CardProviderLock | undefined {
  const lock = isRecord(features) ? features.cardProviderLock : undefined;
  if (lock === null) return null;
  return typeof lock === 'string' && isNexi(lock) ? 'NEXI' : undefined;
}

export const encodeRememberedLock = (locationId: string, lock: CardProviderLock): string =>
  JSON.stringify({ locationId, lock });

/** Undefined when nothing is remembered for this location. */
export function decodeRememberedLock(raw: string | null, locationId: string | null): CardProviderLock | undefined {
  const remembered = parsedJson(raw);
  if (!locationId || !isRecord(remembered) || remembered.locationId !== locationId) return undefined;
  return remembered.lock === 'NEXI' || remembered.lock === null ? remembered.lock : undefined;
}

export const providerVisible = (lock: CardProviderLock, provider: string): boolean => !lock || isNexi(provider);

export const filterVisibleProviders = <Provider extends string>(
  lock: CardProviderLock,
  providers: readonly Provider[],
): Provider[] => providers.filter((provider) => providerVisible(lock, provider));

/** The device's preference, unless the lock forbids it: then the cashier is asked. */
export const effectiveProviderPref = <Preference extends string>(
  lock: CardProviderLock,
  preference: Preference,
): Preference | 'ASK' => (providerVisible(lock, preference) ? preference : 'ASK');
