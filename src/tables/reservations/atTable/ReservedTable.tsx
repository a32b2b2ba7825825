import { useEffect, useState } from 'react';
import { createTablesVisit } from '../../screen/tablesVisit.ts';
import { useTableListStore } from '../../tableListStore.ts';
import type { TableRecord } from '../../tableRecord.ts';
import { ReservationDialog } from './ReservationDialog.tsx';

const close = () => useTableListStore.setState({ reserved: null });

/** Who has reserved the table that was chosen for the sale, and whether they have come. */
export function ReservedTable() {
  const table = useTableListStore(({ reserved }) => reserved);
  return table && <Party key={table.number} table={table} />;
}

function Party({ table }: { table: TableRecord }) {
  const [visit] = useState(createTablesVisit);
  useEffect(() => {
    const leave = visit.open();
    visit.show({ name: 'reservation', table });
    const stop = visit.store.subscribe(({ dialog }) => !dialog && close());
    return () => {
      stop();
      leave();
    };
  }, [visit, table]);
  return <ReservationDialog table={table} visit={visit} toSelling={close} />;
}
