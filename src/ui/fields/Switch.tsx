import style from './Switch.module.css';

interface Props {
  label: string;
  /** The name for screen readers, where the label alone does not say what it switches. */
  spoken?: string;
  hint?: string | undefined;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

export function Switch({ label, spoken, hint, checked, disabled, onChange }: Props) {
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
      <span>
        {label}
        {hint && <small>{hint}</small>}
      </span>
      <i />
    </button>
  );
}
