import clsx from 'clsx';
import type { ReactNode } from 'react';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { nameWidth } from '../nameWidth.ts';
import style from './CustomerGrid.module.css';

const COLUMNS = 3;

export interface Group<Item> {
  heading?: string;
  items: readonly Item[];
}

interface Row<Item> {
  key: string;
  heading?: string | undefined;
  cells: { key: string; item: Item }[];
}

interface Props<Item> {
  groups: Group<Item>[];
  idOf: (item: Item) => string | undefined;
  render: (item: Item) => ReactNode;
}

function rowsOf<Item>({ heading, items }: Group<Item>, idOf: Props<Item>['idOf']): Row<Item>[] {
  const cells = items.map((item, place) => ({ key: idOf(item) ?? `at ${place}`, item }));
  return Array.from({ length: Math.ceil(cells.length / COLUMNS) }, (_, row) => ({
    key: `${heading} ${row}`,
    heading: row ? undefined : heading,
    cells: cells.slice(row * COLUMNS, (row + 1) * COLUMNS),
  }));
}

/** Customers as cards, three to a row. */
export function CustomerGrid<Item>({ groups, idOf, render }: Props<Item>) {
  return (
    <VirtualGrid
      items={groups.flatMap((group) => rowsOf(group, idOf))}
      keyOf={({ key }) => key}
      gap={8}
      rowHeight={96}
      render={({ heading, cells }) => (
        <div className={style.row}>
          {heading && <h2>{heading}</h2>}
          <ul>
            {cells.map(({ key, item }) => (
              <li key={key}>{render(item)}</li>
            ))}
          </ul>
        </div>
      )}
    />
  );
}

interface CardProps {
  name: string;
  /** What tells two of the same name apart. */
  lines: { text: ReactNode; end?: ReactNode; standsOut?: boolean }[];
  onPress: () => void;
  /** A button of its own below. */
  children?: ReactNode;
}

export function CustomerCard({ name, lines, onPress, children }: CardProps) {
  const width = nameWidth(name, 28, 36);
  return (
    <div className={style.card}>
      <button type="button" onClick={onPress}>
        <span className={clsx(width && style[width])}>{name}</span>
      </button>
      {lines.map(({ text, end, standsOut }, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one card keep their order
        <p key={line} className={clsx(standsOut && style.main)}>
          <span>{text}</span>
          {end}
        </p>
      ))}
      {children && <div className={style.action}>{children}</div>}
    </div>
  );
}
