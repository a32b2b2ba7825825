import { useLanguageStore } from '../../i18n/languageStore.ts';
import style from './tableLook.module.css';
import { TABLE_STATE_KEYS, type TableState } from './tableState.ts';

/** The class that gives a table's place on any screen its colours: `--accent`, `--fill` and `--ink`. */
export const tableColours = (state: TableState): string | undefined => style[state];

/** Stands in a place that has the table's colours. */
export const TableMark = () => <i className={style.mark} />;

/** What the colours and marks say. */
export function TableLegend() {
  const t = useLanguageStore((state) => state.t);
  return (
    <ul className={style.legend}>
      {Object.entries(TABLE_STATE_KEYS).map(([state, key]) => (
        <li key={state} className={tableColours(state as TableState)}>
          <TableMark />
          {t(key)}
        </li>
      ))}
    </ul>
  );
}
