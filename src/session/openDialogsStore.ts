import { create } from 'zustand';
import { isCardPaymentActive } from './terminalLock.ts';

interface OpenDialogsState {
  /** Keys of the sale dialogs that are open. Every change puts a new map in its place. */
  openDialogs: Readonly<Record<string, true>>;
  setDialogOpen: (key: string, open: boolean) => void;
}

export const useOpenDialogsStore = create<OpenDialogsState>((set, get) => ({
  openDialogs: {},
  setDialogOpen: (key, open) => {
    const { openDialogs } = get();
    if (open === Object.hasOwn(openDialogs, key)) return;
    const { [key]: _closed, ...others } = openDialogs;
    set({ openDialogs: open ? { ...others, [key]: true } : others });
  },
}));

/** A sale dialog is open or a payment step runs: work in the background waits. */
export const isSaleBusy = (): boolean =>
  isCardPaymentActive() || Object.keys(useOpenDialogsStore.getState().openDialogs).length > 0;
