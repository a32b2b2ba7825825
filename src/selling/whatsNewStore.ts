import { create } from 'zustand';

/** Whether the notes on the release are open; null until that is known. Other hints wait until they are read. */
export const useWhatsNewStore = create<{ open: boolean | null }>(() => ({ open: null }));
