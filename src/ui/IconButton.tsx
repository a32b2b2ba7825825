import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import style from './IconButton.module.css';

interface Props {
  icon: LucideIcon;
  label: string;
  quiet?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

export function IconButton({ icon: Icon, label, quiet, disabled, onPress }: Props) {
  return (
    <button
      type="button"
      className={clsx(style.button, quiet && style.quiet)}
      disabled={disabled}
      aria-label={label}
      onClick={onPress}
    >
      <Icon />
    </button>
  );
}
