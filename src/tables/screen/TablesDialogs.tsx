import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { SplitBillDialog } from '../../tickets/split/SplitBillDialog.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { TableHandoverModal } from '../handover/TableHandoverModal.tsx';
import { ReservationDialog } from '../reservations/atTable/ReservationDialog.tsx';
import type { TableRecord } from '../tableRecord.ts';
import { TransferDialog } from '../transfer/TransferDialog.tsx';
import { TableDialog } from './TableDialog.tsx';
import style from './TablesScreen.module.css';
import { floorsOf, roomsOf } from './tableFilters.ts';
import type { TablesVisit } from './tablesVisit.ts';

interface Props {
  visit: TablesVisit;
  tables: readonly TableRecord[];
  toSelling: () => void;
  onNavigate: ((screen: string) => void) | undefined;
}

/** Whatever opens above the tables: one dialog at a time. */
export function TablesDialogs({ visit, tables, toSelling, onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { dialog, floor, room } = useStore(visit.store);
  switch (dialog?.name) {
    case 'floor':
      return (
        <Filter
          title={t('tables_floor_label')}
          all={t('tables_all_floors')}
          names={floorsOf(tables)}
          value={floor}
          onChoose={visit.showFloor}
          onClose={visit.close}
        />
      );
    case 'room':
      return (
        <Filter
          title={t('tables_room_label')}
          all={t('tables_all_rooms')}
          names={roomsOf(tables, floor)}
          value={room}
          onChoose={visit.showRoom}
          onClose={visit.close}
        />
      );
    case 'table':
      return <TableDialog table={dialog.table} visit={visit} toSelling={toSelling} />;
    case 'transfer':
      return <TransferDialog table={dialog.table} ticket={dialog.ticket} tables={tables} visit={visit} />;
    case 'split':
      return (
        <SplitBillDialog
          ticket={dialog.ticket}
          table={dialog.table.number}
          onClose={visit.close}
          onOutdated={() => void visit.reload()}
          onLoaded={toSelling}
        />
      );
    case 'handover':
      return (
        <TableHandoverModal
          visible
          preselectOrderIds={dialog.orderIds}
          onChanged={() => void visit.reload()}
          onClose={visit.close}
        />
      );
    case 'reservation':
      return (
        <ReservationDialog
          table={dialog.table}
          visit={visit}
          toSelling={toSelling}
          toReservations={() => onNavigate?.('Reservations')}
        />
      );
    default:
      return null;
  }
}

interface FilterProps {
  title: string;
  /** Stands for no choice. */
  all: string;
  names: string[];
  value: string | null;
  onChoose: (name: string | null) => void;
  onClose: () => void;
}

function Filter({ title, all, names, value, onChoose, onClose }: FilterProps) {
  return (
    <Dialog title={title} onClose={onClose} closesBeside>
      <div className={style.choices}>
        {[null, ...names].map((name) => (
          <Choice
            key={name}
            label={name ?? all}
            chosen={name === value}
            onPress={() => {
              onClose();
              onChoose(name);
            }}
          />
        ))}
      </div>
    </Dialog>
  );
}
