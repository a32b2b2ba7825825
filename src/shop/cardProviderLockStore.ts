/*
 * Holds the card provider lock in memory together with the location it belongs to, and keeps a
 * copy in storage. An answer that names a lock or null replaces the one in memory and, when a
 * location is given, the copy; a silent answer falls back to the copy. Storage has a single entry,
 * so a lock written for one location takes the place of another's.
 */
import { create } from 'zustand';
import { messageOf } from '../platform/errorMessage.ts';
import { storage } from '../platform/storage.ts';
import {
  CARD_PROVIDER_LOCK_STORAGE_KEY,
  type CardProviderLock,
  decodeRememberedLock,
  encodeRememberedLock,
  parseCardProviderLock,
} from './cardProviderLock.ts';

interface CardProviderLockState {
  /** Read it through `selectCardProviderLock`: it belongs to one location. */
  lock: CardProviderLock;
  forLocationId: string | null;
  /** Takes the lock from the features answer; where that says nothing, the remembered one holds. */
  applyServer: (features: unknown, locationId: string | null | undefined) => Promise<void>;
  /** Takes the lock remembered for the location. */
  restore: (locationId: string | null | undefined) => Promise<void>;
}

async function remembered(locationId: string | null): Promise<CardProviderLock> {
  if (!locationId) return null;
  try {
    return decodeRememberedLock(await storage.get(CARD_PROVIDER_LOCK_STORAGE_KEY), locationId) ?? null;
  } catch (error) {
    console.warn('[card-provider-lock] gespeicherter Stand nicht lesbar', messageOf(error));
    return null;
  }
}

export const useCardProviderLockStore = create<CardProviderLockState>((set, get) => ({
  lock: null,
  forLocationId: null,
  applyServer: async (features, locationId) => {
    const lock = parseCardProviderLock(features);
    // Undefined is silence, null a lifted lock: testing for falsy here would bring a lifted lock
    // back from storage.
    if (lock === undefined) return get().restore(locationId);
    const forLocationId = locationId || null;
    // Set before the write, so the lock holds in this run even when storage fails.
    set({ lock, forLocationId });
    if (!forLocationId) return;
    try {
      await storage.set(CARD_PROVIDER_LOCK_STORAGE_KEY, encodeRememberedLock(forLocationId, lock));
    } catch (error) {
      console.warn('[card-provider-lock] Stand konnte nicht gemerkt werden', messageOf(error));
    }
  },
  restore: async (locationId) => {
    const forLocationId = locationId || null;
    // The read ends before anything is set, so lock and location change together.
    set({ lock: await remembered(forLocationId), forLocationId });
  },
}));

/** The lock that holds at this location. */
export const selectCardProviderLock = (
  { lock, forLocationId }: Pick<CardProviderLockState, 'lock' | 'forLocationId'>,
  locationId: string | null | undefined,
): CardProviderLock => (forLocationId && forLocationId === locationId ? lock : null);
