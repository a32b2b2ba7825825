import { create } from 'zustand';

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
