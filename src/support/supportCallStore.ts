import { create } from 'zustand';

interface SupportCallState {
  open: boolean;
  openCall: () => void;
  closeCall: () => void;
}

/** Whether the support call shows. Opening it starts no call yet. */
export const useSupportCallStore = create<SupportCallState>((set) => ({
  open: false,
  openCall: () => set({ open: true }),
  closeCall: () => set({ open: false }),
}));
