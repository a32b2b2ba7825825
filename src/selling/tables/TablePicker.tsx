import { Armchair } from 'lucide-react';
import { useCartStore } from '../../cart/cartStore.ts';
import { mayChangeCart } from '../../cart/store/cartHold.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { canServe } from '../../session/serveRules.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import style from './TableTile.module.css';
import { TableLegend, TableTile } from './TableTile.tsx';
import { selectTable } from './tableChoice.ts';
import { useTableListStore } from './tableListStore.ts';
import { tableDetail, tableStateOf } from './tableTexts.ts';

/** Takes the cart to a table, also to one with an open ticket. */
export function TablePicker({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const tables = useTableListStore((state) => state.tables);
  const { tableNumber, setTableNumber } = useCartStore();
  const closeAnd = (action: () => void) => () => {
    if (!mayChangeCart()) return;
    onClose();
    action();
  };
  return (
    <Dialog
      title={t('table_select_title')}
      onClose={onClose}
      closesBeside
      below={
        <div className={style.below}>
          <TableLegend
            items={[
              { state: 'free', label: t('table_state_free') },
              { state: 'occupied', label: t('table_state_occupied') },
              { state: 'reserved', label: t('table_state_reserved') },
              { state: 'reservedSoon', label: '<2h' },
            ]}
          />
          {tableNumber && <Button onPress={closeAnd(() => setTableNumber(''))}>{t('table_clear_selection')}</Button>}
        </div>
      }
    >
      {tables.length ? (
        <div className={style.tiles}>
          {tables.map((table) => (
            <TableTile
              key={table.number}
              label={table.number}
              detail={tableDetail(table, t)}
              state={tableStateOf(table)}
              chosen={table.number === tableNumber}
              locked={!!table.orderId && !canServe(table)}
              onPress={closeAnd(() => selectTable(table))}
            />
          ))}
        </div>
      ) : (
        <EmptyState icon={Armchair} title={t('table_none_created')} />
      )}
    </Dialog>
  );
}
