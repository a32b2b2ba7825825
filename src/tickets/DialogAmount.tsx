import { Money } from '../ui/Money.tsx';
import style from './DialogAmount.module.css';

/** What a dialog is about, in its head. */
export const DialogAmount = ({ cents }: { cents: number }) => (
  <strong className={style.amount}>
    <Money cents={cents} />
  </strong>
);
