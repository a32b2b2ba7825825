/*
 * Shows typed text as the output of the field around it, and styles the placeholder differently
 * while that text is empty.
 */
import clsx from 'clsx';
import style from './AmountField.module.css';
import { useFieldGroup } from './Field.tsx';

interface Props {
  /**
   * Text, not a number: "0" counts as typed.
   */
  value: string;
  placeholder?: string;
  currency?: string;
}

/** What was typed on the keypad below it. */
export function AmountField({ value, placeholder = '0.00', currency }: Props) {
  return (
    <output {...useFieldGroup()} className={clsx(style.amount, !value && style.empty)}>
      {currency && <span className={style.currency}>{currency}</span>}
      {value || placeholder}
    </output>
  );
}
