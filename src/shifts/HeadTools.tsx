import { createContext, type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';

/** Where the head of the screen has room for the buttons of the view below it. */
export const HeadToolsSlot = createContext<HTMLElement | null>(null);

/** Buttons that belong to a view and stand in the head above it. */
export function HeadTools({ children }: { children: ReactNode }) {
  const slot = useContext(HeadToolsSlot);
  return slot && createPortal(children, slot);
}
