import type { ReactNode } from 'react';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './SaleStep.module.css';

interface Props {
  title: string;
  onClose: () => void;
  /** What is asked or offered. */
  top: ReactNode;
  /** The buttons that lead on. */
  next: ReactNode;
  /** What came of the sale. */
  children: ReactNode;
}

/** One of the dialogs after a sale: each leads on at the same place, under the thumb that has just completed it. */
export function SaleStep({ title, onClose, top, next, children }: Props) {
  return (
    <Dialog title={title} onClose={onClose}>
      <div className={style.step}>
        <div className={style.top}>{top}</div>
        <div className={style.middle}>{children}</div>
        {next}
      </div>
    </Dialog>
  );
}
