export interface StampProgress {
  currentStamps: number;
  completedCards: number;
  stampsRequired: number;
}

interface StampLookup {
  /** Of the customer looked up last; null without one. */
  progress: StampProgress | null;
  /** Looks up the stamps of a customer by e-mail or number. */
  lookupStamp: (customer: string) => Promise<void>;
}

const nothingKnown: StampLookup = { progress: null, lookupStamp: async () => {} };

/** The stamp card of the customer named in the cart's head. No stamps are looked up yet. */
export const useStampLookup = (): StampLookup => nothingKnown;
