import { useEffect, useState } from 'react';
import { storage } from '../../platform/storage.ts';

const COLLAPSED_KEY = 'pos_sidebar_collapsed';

/** On a small window the open sidebar covers part of the screen beside it. */
export const liesOverScreen = (): boolean => matchMedia('(width < 1200px)').matches;

/** Whether the sidebar is narrow, as this device last had it. */
export function useCollapsed(): [collapsed: boolean, setCollapsed: (collapsed: boolean) => void] {
  const [collapsed, setCollapsed] = useState(liesOverScreen);
  useEffect(() => {
    storage.get(COLLAPSED_KEY).then(
      (stored) => {
        if (stored) setCollapsed(stored === '1');
      },
      () => {},
    );
  }, []);
  return [
    collapsed,
    (next) => {
      setCollapsed(next);
      storage.set(COLLAPSED_KEY, next ? '1' : '0').catch(() => {});
    },
  ];
}
