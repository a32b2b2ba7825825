import clsx from 'clsx';
import { Lock } from 'lucide-react';
import type { ReactNode } from 'react';
import { TableMark, tableColours } from './TableMark.tsx';
import style from './TableTile.module.css';
import type { TableState } from './tableState.ts';

interface Props {
  /** The table's number, alone or in words. */
  name: string;
  /** For screen readers, where the number alone does not say what a tap does. */
  label?: string;
  state: TableState;
  /** Beside the mark: without it, the tile has none. */
  detail?: string | undefined;
  chosen?: boolean;
  /** Somebody else serves it. */
  locked?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** A table to choose. */
export function TableTile({ name, label, state, detail, chosen, locked, disabled, onPress }: Props) {
  return (
    <button
      type="button"
      className={clsx(style.tile, tableColours(state), name.length > 4 && style.long, name.length > 8 && style.longer)}
      aria-label={label}
      aria-pressed={chosen}
      disabled={disabled}
      onClick={onPress}
    >
      <strong>{name}</strong>
      {(locked || detail) && (
        <span>
          {locked ? <Lock /> : <TableMark />}
          <span>{detail}</span>
        </span>
      )}
    </button>
  );
}

/** Tables to choose from, with the same place for each in every state. */
export const TableTiles = ({ children }: { children: ReactNode }) => <div className={style.tiles}>{children}</div>;
