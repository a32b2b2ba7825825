import type { ReactNode } from 'react';
import { Modal } from './Modal.tsx';
import style from './Sheet.module.css';

interface Props {
  label: string;
  onClose: () => void;
  /** Buttons, two to a row; those with `wide` take a row of their own. */
  children: ReactNode;
}

/** A menu that rises at the lower right, where the hand already is. */
export function Sheet({ label, onClose, children }: Props) {
  return (
    <Modal label={label} className={style.sheet} onClose={onClose} closesBeside>
      <div className={style.buttons}>{children}</div>
    </Modal>
  );
}
