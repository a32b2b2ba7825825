import { useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useAuthStore } from '../../session/authStore.ts';
import { Spinner } from '../../ui/Spinner.tsx';
import { LastKnown } from '../../unsent/LastKnown.tsx';
import { TablePlan } from '../plan/TablePlan.tsx';
import { useTableListStore } from '../tableListStore.ts';
import type { TableRecord } from '../tableRecord.ts';
import { TableGrid } from './TableGrid.tsx';
import { TablesDialogs } from './TablesDialogs.tsx';
import { TablesHead } from './TablesHead.tsx';
import style from './TablesScreen.module.css';
import { handleTablePress } from './tableActions.ts';
import { hasPlan, shownTables } from './tableFilters.ts';
import { createTablesVisit } from './tablesVisit.ts';

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/**
 * Every table of the location, who waits for what, and where each order begins. Whose tables they are depends on who looks,
 * so whoever takes the register over begins a visit of his own.
 */
export function TablesScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} {...props} />;
}

function Visit({ onNavigate }: Props) {
  const [visit] = useState(createTablesVisit);
  // Not its dialogs, which would have all tables drawn anew.
  const { loading, view, floor, room } = useStore(
    visit.store,
    useShallow(({ dialog: _dialog, acting: _acting, ...shown }) => shown),
  );
  const tables = useTableListStore((state) => state.tables);
  const elements = useTableListStore((state) => state.elements);
  const toSelling = useCallback(() => onNavigate?.('POS'), [onNavigate]);
  const press = useCallback((table: TableRecord) => handleTablePress(table, visit, toSelling), [visit, toSelling]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => visit.open(), []);
  if (loading) return <Spinner large />;

  const shown = shownTables(tables, { floor, room });
  return (
    <div className={style.screen}>
      <TablesHead visit={visit} tables={tables} />
      <LastKnown />
      {view === 'layout' && hasPlan(tables) ? (
        <TablePlan tables={shown} elements={elements} onPress={press} />
      ) : (
        <TableGrid tables={shown} visit={visit} onPress={press} />
      )}
      <TablesDialogs visit={visit} tables={tables} toSelling={toSelling} onNavigate={onNavigate} />
    </div>
  );
}
