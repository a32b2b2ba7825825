import { create } from 'zustand';
import { fieldsOf, isRecord } from '../platform/outsideData.ts';
import { storedTable } from '../platform/storedValues.ts';
import { api } from '../service/api.ts';
import { noAnswer } from '../service/apiFailure.ts';
import { SPLIT_REFUSED_CONTRACT } from '../service/orders/split/splitProbe.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useCardProviderLockStore } from './cardProviderLockStore.ts';

/** What the location uses and how it works. Fields that are not listed are kept as the service sends them. */
export interface LocationFeatures {
  reservation: boolean;
  chat: boolean;
  groupOrders: boolean;
  stampCard: boolean;
  loyalty: boolean;
  eurCash: boolean;
  /** Francs for one euro. */
  eurRate: number | null;
  displaySend: boolean;
  extTerminal: boolean;
  coursesEnabled: boolean;
  mainCategory: string | null;
  businessMode: string;
  /** "none", or the tier of the stock management. */
  wmsTier: string;
  offersDelivery: boolean;
  vPointsAccept: boolean;
  customerCardTab: boolean;
  customerCardBalance: boolean;
  cashSkimThresholdCents: number | null;
  taxExempt: boolean;
  taxExemptNote: string | null;
  /** Courses are printed one by one, where they are enabled. */
  coursePrintSplit: boolean;
  jewelryMode: boolean;
  /** Versions of what the service understands; 0: not at all. */
  splitUpdate: number;
  splitRefused: number;
  customerPrices: number;
  multiEan: number;
  ticketVoucher: number;
  [further: string]: unknown;
}

const defaults: LocationFeatures = {
  reservation: false,
  chat: true,
  groupOrders: false,
  stampCard: false,
  loyalty: true,
  eurCash: false,
  eurRate: null,
  displaySend: false,
  extTerminal: false,
  coursesEnabled: false,
  mainCategory: null,
  businessMode: 'food',
  wmsTier: 'none',
  offersDelivery: false,
  vPointsAccept: false,
  customerCardTab: false,
  customerCardBalance: false,
  cashSkimThresholdCents: null,
  taxExempt: false,
  taxExemptNote: null,
  coursePrintSplit: false,
  jewelryMode: false,
  splitUpdate: 0,
  splitRefused: 0,
  customerPrices: 0,
  multiEan: 0,
  ticketVoucher: 0,
};

const versionFrom = (lowest: number, value: unknown): number => {
  const version = Number(value);
  return version >= lowest ? version : 0;
};

/**
 * The version of splitting bills that the service understands. Until it has said so, the newest counts: to ask an older
 * one does no harm, but a part that a newer one is not asked about could be paid twice.
 */
export function splitContract(): number {
  const state = useFeaturesStore.getState();
  return state.features.splitUpdate || (areFeaturesKnown(state) ? 0 : 2);
}

/** Whether the service keeps what it could not take off a split bill, until a register says that it was read. */
export function keepsSplitRefusals(): boolean {
  const state = useFeaturesStore.getState();
  return state.features.splitRefused >= SPLIT_REFUSED_CONTRACT || !areFeaturesKnown(state);
}

const readFeatures = (answer: Record<string, unknown>): LocationFeatures => ({
  ...defaults,
  ...answer,
  coursePrintSplit: answer.coursePrintSplit === true,
  jewelryMode: answer.jewelryMode === true,
  splitUpdate: versionFrom(2, answer.splitUpdate),
  splitRefused: versionFrom(1, answer.splitRefused),
  customerPrices: versionFrom(1, answer.customerPrices),
  multiEan: versionFrom(1, answer.multiEan),
  ticketVoucher: versionFrom(1, answer.ticketVoucher),
});

/** The last good answer for each location, as the service sent it: what it says decides about VAT. */
const lastAnswers = storedTable('pos_features_v1', (value) => (isRecord(value) ? value : undefined));

interface FeaturesState {
  features: LocationFeatures;
  /** These are the location's features by an answer that the register keeps, perhaps from an earlier run. */
  kept: boolean;
  /** A load has ended, well or not. */
  loaded: boolean;
  /** The last load that ended went well. */
  ok: boolean;
  load: () => Promise<void>;
  reset: () => void;
}

/** Whether the service has ever said what this location uses; until then the features are defaults. */
export const areFeaturesKnown = ({ kept, ok }: Pick<FeaturesState, 'kept' | 'ok'>): boolean => ok || kept;

export const useFeaturesStore = create<FeaturesState>((set, get) => {
  /** Whose features these are. */
  let shownLocation: string | null = null;
  let lastLoad = 0;
  let newestAnswer = 0;

  return {
    features: defaults,
    kept: false,
    loaded: false,
    ok: false,
    load: async () => {
      const { posLocationId } = useAuthStore.getState();
      const isHere = () => useAuthStore.getState().posLocationId === posLocationId;
      const thisLoad = ++lastLoad;
      /** A later load has brought what holds since. */
      const isOutdated = () => thisLoad < newestAnswer;
      const { applyServer, restore } = useCardProviderLockStore.getState();
      const showLast = (answers: Record<string, Record<string, unknown>>) => {
        if (!isHere() || (get().kept && shownLocation === posLocationId)) return;
        shownLocation = posLocationId;
        const last = posLocationId ? answers[posLocationId] : undefined;
        set({ features: last ? readFeatures(last) : defaults, kept: last !== undefined });
      };
      // At once: the service may take long to answer, and the next sale needs the right VAT.
      showLast(lastAnswers.current());
      void lastAnswers.read().then(showLast, () => {});
      try {
        const answer = fieldsOf((await api.get('/pos/features')).data);
        // Somebody on the way has answered: a shop without any feature would cook all courses at once.
        if (!Object.keys(answer).some((name) => name in defaults)) throw noAnswer();
        if (isHere() && isOutdated()) return;
        if (posLocationId && JSON.stringify(lastAnswers.current()[posLocationId]) !== JSON.stringify(answer))
          void lastAnswers.change((others) => ({ ...others, [posLocationId]: answer }));
        if (!isHere()) return;
        newestAnswer = thisLoad;
        void applyServer(answer, posLocationId);
        shownLocation = posLocationId;
        set({ features: readFeatures(answer), kept: true, loaded: true, ok: true });
      } catch {
        if (isOutdated()) return;
        set({ loaded: true, ok: false });
        void restore(posLocationId);
      }
    },
    reset: () => set({ features: defaults, kept: false, loaded: false, ok: false }),
  };
});
