/*
 * Draws records as a table whose cells come from the row by column key, so header and body follow
 * the same `columns`. With `onRow`, the content of the first cell becomes a button that hands the
 * whole row back, which the keyboard reaches too; without it nothing in the table can be pressed.
 */
import clsx from 'clsx';
import type { Key, ReactNode } from 'react';
import style from './Table.module.css';

/**
 * A row needs a field for each column key, holding something React can draw. React tells rows
 * apart by `id`, so no two may share one.
 */
type TableRow<Column extends string> = { id: Key } & Record<Column, ReactNode>;

interface Props<Column extends string, Row> {
  columns: { key: Column; label: string; numeric?: boolean }[];
  rows: Row[];
  onRow?: (row: Row) => void;
}

/** Records to compare: numbers stand at the right, texts at the left. */
export function Table<Column extends string, Row extends TableRow<Column>>({
  columns,
  rows,
  onRow,
}: Props<Column, Row>) {
  return (
    <table className={style.table}>
      <thead>
        <tr>
          {columns.map(({ key, label, numeric }) => (
            <th key={key} className={clsx(numeric && style.numeric)}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr key={row.id}>
            {columns.map(({ key, numeric }, index) => (
              <td key={key} className={clsx(numeric && style.numeric)}>
                {onRow && index === 0 ? (
                  <button type="button" onClick={() => onRow(row)}>
                    {row[key]}
                  </button>
                ) : (
                  row[key]
                )}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
