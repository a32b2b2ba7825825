import { useEffect } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { mayChangeCart } from '../../cart/store/cartHold.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './TableTile.module.css';
import { TableTile } from './TableTile.tsx';
import { useTableListStore } from './tableListStore.ts';

/** Names the table of the cart. A table where others sit cannot be chosen here. */
export function CartTablePicker({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { tables, load } = useTableListStore();
  const { tableNumber, setTableNumber } = useCartStore();
  useEffect(() => void load(), [load]);
  const choose = (number: string) => () => {
    if (!mayChangeCart()) return;
    setTableNumber(number);
    onClose();
  };
  return (
    <Dialog
      title={t('select_table')}
      onClose={onClose}
      footer={
        <Button main onPress={onClose}>
          {t('cancel')}
        </Button>
      }
    >
      <div className={style.tiles}>
        <TableTile label={t('no_table')} chosen={!tableNumber} onPress={choose('')} />
        {tables.map(({ number, status }) => {
          const isTaken = status === 'occupied' && number !== tableNumber;
          return (
            <TableTile
              key={number}
              label={number}
              detail={isTaken ? t('table_occupied') : undefined}
              chosen={number === tableNumber}
              disabled={isTaken}
              onPress={choose(number)}
            />
          );
        })}
      </div>
    </Dialog>
  );
}
