import { useVirtualizer } from '@tanstack/react-virtual';
import { Armchair } from 'lucide-react';
import { useRef } from 'react';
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

const COLUMNS = 4;
const ROW_PX = 106;
const GAP_PX = 8;

/** The tables as cards, each in its place whatever becomes of it. Those far out of sight are not drawn. */
export function TableGrid({ tables, visit, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const acting = useStore(visit.store, (state) => state.acting);
  const list = useRef<HTMLUListElement>(null);
  const count = Math.ceil(tables.length / COLUMNS);
  const rows = useVirtualizer({
    count,
    getScrollElement: () => list.current,
    estimateSize: () => ROW_PX,
    gap: GAP_PX,
    overscan: 3,
  });
  if (!tables.length) return <EmptyState icon={Armchair} title={t('tables_empty_selection')} />;
  return (
    <ul
      ref={list}
      className={style.grid}
      style={{
        gap: GAP_PX,
        gridTemplate: `repeat(${count}, ${ROW_PX}px) / repeat(${COLUMNS}, minmax(0, 1fr))`,
      }}
    >
      {rows
        .getVirtualItems()
        .flatMap(({ index }) =>
          tables
            .slice(index * COLUMNS, (index + 1) * COLUMNS)
            .map((table) => (
              <TableCard
                key={table.number}
                table={table}
                row={index + 1}
                state={tableStateOf(table)}
                heldUntil={heldUntilOf(table)}
                acting={acting?.endsWith(` ${table.number}`) ? acting : null}
                visit={visit}
                onPress={onPress}
              />
            )),
        )}
    </ul>
  );
}
