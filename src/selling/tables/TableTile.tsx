import clsx from 'clsx';
import { Lock } from 'lucide-react';
import style from './TableTile.module.css';
import type { TableState } from './tableTexts.ts';

interface Props {
  label: string;
  detail?: string | undefined;
  /** Absent: the tile has no colour. */
  state?: TableState;
  /** The table of the cart. */
  chosen: boolean;
  /** Somebody else serves it. */
  locked?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** A table to choose. */
export function TableTile({ label, detail, state, chosen, locked, disabled, onPress }: Props) {
  return (
    <button
      type="button"
      className={clsx(style.tile, state && style[state])}
      aria-pressed={chosen}
      disabled={disabled}
      onClick={onPress}
    >
      <strong>{label}</strong>
      {(locked || detail) && (
        <span>
          {locked && <Lock />}
          {detail}
        </span>
      )}
    </button>
  );
}

/** What the colours of the tiles say. */
export function TableLegend({ items }: { items: { state: TableState; label: string }[] }) {
  return (
    <ul className={style.legend}>
      {items.map(({ state, label }) => (
        <li key={state} className={style[state]}>
          {label}
        </li>
      ))}
    </ul>
  );
}
