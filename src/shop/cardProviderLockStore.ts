import { create } from 'zustand';

interface CardProviderLockState {
  /** The only card provider that the location may use; null: any. */
  lock: 'NEXI' | null;
  forLocationId: string | null;
  /** Takes the lock from the features answer. */
  applyServer: (features: unknown, locationId: string | null) => Promise<void>;
  /** Takes the lock remembered for the location. */
  restore: (locationId: string | null) => Promise<void>;
}

export const useCardProviderLockStore = create<CardProviderLockState>(() => ({
  lock: null,
  forLocationId: null,
  applyServer: async () => {},
  restore: async () => {},
}));
