import { create } from 'zustand';
import { api } from '../service/api.ts';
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
  const { ok, features } = useFeaturesStore.getState();
  return features.splitUpdate || (ok ? 0 : 2);
}

/** Whether the service keeps what it could not take off a split bill, until a register says that it was read. */
export function keepsSplitRefusals(): boolean {
  const { ok, features } = useFeaturesStore.getState();
  return features.splitRefused >= 1 || !ok;
}

const readFeatures = (answer: Record<string, unknown> | null | undefined): LocationFeatures => ({
  ...defaults,
  ...answer,
  coursePrintSplit: answer?.coursePrintSplit === true,
  jewelryMode: answer?.jewelryMode === true,
  splitUpdate: versionFrom(2, answer?.splitUpdate),
  splitRefused: versionFrom(1, answer?.splitRefused),
  customerPrices: versionFrom(1, answer?.customerPrices),
  multiEan: versionFrom(1, answer?.multiEan),
  ticketVoucher: versionFrom(1, answer?.ticketVoucher),
});

interface FeaturesState {
  features: LocationFeatures;
  /** A load has ended, well or not. */
  loaded: boolean;
  /** The last load that ended went well. Without it `features` may be old: ask `businessMode.ts` for the mode. */
  ok: boolean;
  load: () => Promise<void>;
  reset: () => void;
}

export const useFeaturesStore = create<FeaturesState>((set) => ({
  features: defaults,
  loaded: false,
  ok: false,
  load: async () => {
    const { posLocationId } = useAuthStore.getState();
    const { applyServer, restore } = useCardProviderLockStore.getState();
    try {
      const { data } = await api.get<Record<string, unknown> | null>('/pos/features');
      void applyServer(data, posLocationId);
      set({ features: readFeatures(data), loaded: true, ok: true });
    } catch {
      set({ loaded: true, ok: false });
      void restore(posLocationId);
    }
  },
  reset: () => set({ features: defaults, loaded: false, ok: false }),
}));
