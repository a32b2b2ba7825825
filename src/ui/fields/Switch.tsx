/*
 * Draws an on/off setting as one button with the switch role, whose state stays with the caller.
 */
import type { LucideIcon } from 'lucide-react';
import style from './Switch.module.css';

interface Props {
  label: string;
  /** The name for screen readers, where the label alone does not say what it switches. */
  spoken?: string;
  icon?: LucideIcon | undefined;
  hint?: string | undefined;
  checked: boolean;
  disabled?: boolean;
  /**
   * Gets the wanted state: a tap while `checked` is true passes false, and the display changes
   * once the caller passes that back.
   */
  onChange: (checked: boolean) => void;
}

export function Switch({ label, spoken, icon: Icon, hint, checked, disabled, onChange }: Props) {
  return (
    <button
      type="button"
      role="switch"
      className={style.row}
      aria-checked={checked}
      aria-label={spoken}
      disabled={disabled}
      onClick={() => onChange(!checked)}
    >
      {Icon && <Icon />}
      <span>
        {label}
        {hint && <small>{hint}</small>}
      </span>
      <i />
    </button>
  );
}
