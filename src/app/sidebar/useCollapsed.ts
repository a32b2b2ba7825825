import { create } from 'zustand';
import { storage } from '../../platform/storage.ts';

const COLLAPSED_KEY = 'pos_sidebar_collapsed';

/** As somebody last left it on this device; null until then. */
const useChosenStore = create<{ collapsed: boolean | null }>(() => ({ collapsed: null }));

/** On a small window the open sidebar covers part of the screen beside it. */
export const liesOverScreen = (): boolean => matchMedia('(width < 1200px)').matches;

/** Read before the sidebar shows, which would move the whole screen if it changed its width then. */
export async function loadCollapsed(): Promise<void> {
  const stored = await storage.get(COLLAPSED_KEY).catch(() => null);
  if (stored) useChosenStore.setState({ collapsed: stored === '1' });
}

/** Whether the sidebar is narrow. */
export function useCollapsed(): [collapsed: boolean, setCollapsed: (collapsed: boolean) => void] {
  const chosen = useChosenStore(({ collapsed }) => collapsed);
  return [
    chosen ?? liesOverScreen(),
    (collapsed) => {
      useChosenStore.setState({ collapsed });
      storage.set(COLLAPSED_KEY, collapsed ? '1' : '0').catch(() => {});
    },
  ];
}
