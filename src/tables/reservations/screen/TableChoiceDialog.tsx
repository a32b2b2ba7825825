import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { Spinner } from '../../../ui/Spinner.tsx';
import { TableTile, TableTiles } from '../../look/TableTile.tsx';
import { tableStateOf, tableStateWord } from '../../look/tableState.ts';
import { useTableListStore } from '../../tableListStore.ts';
import type { TableRecord } from '../../tableRecord.ts';
import type { Reservation } from '../reservation.ts';
import style from './TableChoiceDialog.module.css';

interface Props {
  /** Whom a table is chosen for; absent for guests who are not noted yet. */
  reservation?: Reservation;
  chosen: string | null;
  /** Null: no table is named. */
  onChoose: (tableNumber: string | null) => void;
  onClose: () => void;
}

const byNumber = new Intl.Collator('de', { numeric: true, sensitivity: 'base' });

/** The tables as they are now, in the order of their numbers; null until they are there. */
function useFreshTables(): readonly TableRecord[] | null {
  const [tables, setTables] = useState<readonly TableRecord[] | null>(null);
  useEffect(() => {
    let isHere = true;
    void useTableListStore
      .getState()
      .load()
      .then((list) => {
        if (isHere) setTables(list.toSorted((one, other) => byNumber.compare(one.number, other.number)));
      });
    return () => {
      isHere = false;
    };
  }, []);
  return tables;
}

/** Any table may be chosen: the service refuses one that is taken. */
export function TableChoiceDialog({ reservation, chosen, onChoose, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const tables = useFreshTables();
  const table = t('reservations_table');
  const reserved = reservation?.tableNumber;
  const subtitle = reservation && [
    reservation.customerName || t('reservations_walkin_title'),
    `${reservation.guestCount ?? 0} ${t('reservations_guests', { count: reservation.guestCount ?? 0 })}`,
    ...(reserved ? [`${table} ${reserved}`] : []),
  ];
  const detailOf = (record: TableRecord) =>
    [tableStateWord(tableStateOf(record), t), record.seats ? t('tables_seats', { count: record.seats }) : '']
      .filter(Boolean)
      .join(' · ');
  return (
    <Dialog
      title={t('reservations_pick_table_title')}
      subtitle={subtitle?.join(' · ')}
      size="choice"
      onClose={onClose}
      footer={
        <Button main onPress={onClose}>
          {t('cancel')}
        </Button>
      }
    >
      <div className={style.choice}>
        <Button kind={reserved ? 'primary' : 'secondary'} main wide onPress={() => onChoose(null)}>
          {reserved ? t('reservations_pick_table_keep', { table: reserved }) : t('reservations_pick_table_none')}
        </Button>
        {!tables ? (
          <Spinner large />
        ) : tables.length ? (
          <TableTiles>
            {tables.map((record) => (
              <TableTile
                key={record.number}
                name={`${table} ${record.number}`}
                state={tableStateOf(record)}
                detail={detailOf(record)}
                chosen={record.number === chosen}
                onPress={() => onChoose(record.number)}
              />
            ))}
          </TableTiles>
        ) : (
          <p className={style.none}>{t('tables_empty_selection')}</p>
        )}
      </div>
    </Dialog>
  );
}
