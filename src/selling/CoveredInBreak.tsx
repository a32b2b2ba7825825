import type { ReactNode } from 'react';
import { useShiftStore } from '../shifts/shiftStore.ts';
import style from './BreakOverlay.module.css';

export const useOnBreak = (): boolean => useShiftStore((state) => state.activeBreak !== null);

/** What a break covers is out of reach for the keyboard too. Dialogs stand outside of it, or they could not be finished. */
export const CoveredInBreak = ({ children }: { children: ReactNode }) => (
  <div className={style.covered} inert={useOnBreak()}>
    {children}
  </div>
);
