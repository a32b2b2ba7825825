import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Button.module.css';
import { Spinner } from './Spinner.tsx';

interface Props {
  /**
   * One "primary" a view: the next step. "remove" leads to the question that has the "danger" button. "go" opens the
   * register, and nothing else. "settle" brings something to its end, beside a "primary" that goes on with it. In a list,
   * "soft" is the next step of each entry, and "refuse" the one that nobody hopes for.
   */
  kind?: 'primary' | 'secondary' | 'quiet' | 'remove' | 'danger' | 'go' | 'settle' | 'soft' | 'refuse';
  /** Larger, for the main actions of a view. */
  main?: boolean;
  wide?: boolean;
  /** For a button that switches something: whether it is on. */
  on?: boolean;
  /** Its own work is running; it takes no press meanwhile. */
  busy?: boolean;
  disabled?: boolean;
  icon?: LucideIcon;
  /** The icon stands above the text: for a key in a narrow row. */
  stacked?: boolean;
  /** Name for screen readers where the text alone doesn't say it. */
  label?: string;
  onPress: () => void;
  children?: ReactNode;
}

export function Button({
  kind = 'secondary',
  main,
  wide,
  on,
  busy,
  disabled,
  icon: Icon,
  stacked,
  label,
  onPress,
  children,
}: Props) {
  // Where nothing is sure to make room for the spinner it lies over the text, so that the button keeps its width.
  const covered = busy && !Icon && !main && !wide;
  return (
    <button
      type="button"
      className={clsx(
        style.button,
        style[kind],
        main && style.main,
        wide && style.wide,
        stacked && style.stacked,
        covered && style.covered,
      )}
      data-wide={wide || undefined}
      disabled={disabled}
      aria-pressed={on}
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      aria-label={label}
      onClick={busy ? undefined : () => onPress()} // a handler with options would take the event for them
    >
      {busy ? <Spinner /> : Icon && <Icon />}
      {covered ? <span>{children}</span> : children}
    </button>
  );
}
