import { Armchair } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { heldUntilOf, tableStateOf } from '../look/tableState.ts';
import type { TableRecord } from '../tableRecord.ts';
import { TableCard } from './TableCard.tsx';
import style from './TablesScreen.module.css';
import type { TablesVisit } from './tablesVisit.ts';

interface Props {
  tables: readonly TableRecord[];
  visit: TablesVisit;
  onPress: (table: TableRecord) => void;
}

/** The tables as cards, each in its place whatever becomes of it. */
export function TableGrid({ tables, visit, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const acting = useStore(visit.store, (state) => state.acting);
  if (!tables.length) return <EmptyState icon={Armchair} title={t('tables_empty_selection')} />;
  return (
    <ul className={style.grid}>
      {tables.map((table) => (
        <TableCard
          key={table.number}
          table={table}
          state={tableStateOf(table)}
          heldUntil={heldUntilOf(table)}
          acting={acting?.endsWith(` ${table.number}`) ? acting : null}
          visit={visit}
          onPress={onPress}
        />
      ))}
    </ul>
  );
}
