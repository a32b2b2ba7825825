import clsx from 'clsx';
import { Minus, Plus } from 'lucide-react';
import style from './Stepper.module.css';

interface Props {
  value: number | string;
  onLess: () => void;
  /** Absent where there can only be less. */
  onMore?: () => void;
  large?: boolean;
}

export function Stepper({ value, onLess, onMore, large }: Props) {
  return (
    <span className={clsx(style.stepper, large && style.large)}>
      <button type="button" aria-label="− 1" onClick={onLess}>
        <Minus />
      </button>
      <output>{value}</output>
      {onMore && (
        <button type="button" aria-label="+ 1" onClick={onMore}>
          <Plus />
        </button>
      )}
    </span>
  );
}
