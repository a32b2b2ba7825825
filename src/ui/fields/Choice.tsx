import clsx from 'clsx';
import { Check, type LucideIcon } from 'lucide-react';
import style from './Choice.module.css';

interface Props {
  icon?: LucideIcon;
  label: string;
  price?: string | undefined;
  /** Below the label, smaller. */
  hint?: string | undefined;
  /** "radio": one out of several, "check": any of them. */
  mark?: 'none' | 'radio' | 'check';
  /** Absent where a press does it, and nothing stays chosen. */
  chosen?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** A thing with a price or a consequence, out of several. */
export function Choice({ icon: Icon, label, price, hint, mark = 'none', chosen, disabled, onPress }: Props) {
  return (
    <button
      type="button"
      className={clsx(style.choice, mark === 'none' && style.plain)}
      aria-pressed={chosen}
      disabled={disabled}
      onClick={onPress}
    >
      {mark !== 'none' && <span className={clsx(style.mark, style[mark])}>{mark === 'check' && <Check />}</span>}
      {Icon && <Icon />}
      <span className={style.text}>
        <span>
          {label}
          {hint && <small className={style.hint}>{hint}</small>}
        </span>
        {price && <span className={style.price}>{price}</span>}
      </span>
    </button>
  );
}
