import { create } from 'zustand';

/** Whether the notes on the release are open: other hints wait until they are read. */
export const useWhatsNewStore = create<{ open: boolean }>(() => ({ open: false }));
