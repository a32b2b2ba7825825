import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import style from './IconButton.module.css';
import { Spinner } from './Spinner.tsx';

interface Props {
  icon: LucideIcon;
  label: string;
  quiet?: boolean;
  /** Its own work is running; it takes no press meanwhile. */
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

export function IconButton({ icon: Icon, label, quiet, busy, disabled, onPress }: Props) {
  return (
    <button
      type="button"
      className={clsx(style.button, quiet && style.quiet)}
      disabled={disabled}
      aria-busy={busy || undefined}
      aria-label={label}
      onClick={busy ? undefined : onPress}
    >
      {busy ? <Spinner /> : <Icon />}
    </button>
  );
}
