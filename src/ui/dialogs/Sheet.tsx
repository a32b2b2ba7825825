import type { ReactNode } from 'react';
import { Modal } from './Modal.tsx';
import style from './Sheet.module.css';

interface Props {
  label: string;
  onClose: () => void;
  /** A button that no thumb on its way to the others may hit. */
  apart?: ReactNode;
  /** Buttons, two to a row; those with `wide` take a row of their own. */
  children: ReactNode;
}

/** A menu that rises at the lower right, where the hand already is. */
export function Sheet({ label, onClose, apart, children }: Props) {
  return (
    <Modal label={label} className={style.sheet} onClose={onClose} closesBeside>
      <header className={style.head}>
        <h2>{label}</h2>
        {apart}
      </header>
      <div className={style.buttons}>{children}</div>
    </Modal>
  );
}
