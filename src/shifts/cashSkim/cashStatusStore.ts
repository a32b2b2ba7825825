import { create } from 'zustand';
import { api } from '../../service/api.ts';

/** What lies in the drawer, as the service counts it. */
export interface CashStatus {
  currentCashCents: number;
}

interface CashStatusState {
  status: CashStatus | null;
  /** Never fails: what was known stays. */
  refresh: () => Promise<void>;
}

export const useCashStatusStore = create<CashStatusState>((set) => ({
  status: null,
  refresh: async () => {
    try {
      const { data } = await api.get<CashStatus | null>('/pos/cash-status');
      if (typeof data?.currentCashCents === 'number') set({ status: data });
    } catch {
      // What was known stays.
    }
  },
}));
