import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createTablesVisit } from '../../screen/tablesVisit.ts';
import { useTableListStore } from '../../tableListStore.ts';
import type { TableRecord } from '../../tableRecord.ts';
import { ReservationDialog } from './ReservationDialog.tsx';

/** Who has reserved the table that was chosen for the sale, and whether they have come. */
export function ReservedTable() {
  const table = useTableListStore(({ reserved }) => reserved);
  return table && <Party key={table.number} table={table} />;
}

function Party({ table }: { table: TableRecord }) {
  const [visit] = useState(() => {
    const begun = createTablesVisit();
    begun.show({ name: 'reservation', table });
    return begun;
  });
  useEffect(visit.open, []);
  const { dialog, acting } = useStore(visit.store);
  // The dialog closes before the party's ticket is in the cart.
  const isOver = !dialog && !acting;
  useEffect(() => {
    if (isOver) useTableListStore.setState({ reserved: null });
  }, [isOver]);
  return dialog && <ReservationDialog table={table} visit={visit} toSelling={() => {}} />;
}
