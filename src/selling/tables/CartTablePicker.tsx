import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { selectTable } from './joinTable.ts';
import { TableChoice } from './TableChoice.tsx';

/** Names the table of the cart. A table where others sit cannot be chosen here. */
export function CartTablePicker({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { tableNumber } = useCartStore();
  return (
    <TableChoice
      title={t('select_table')}
      isClosed={({ number, status }) => status === 'occupied' && number !== tableNumber}
      closedHint={t('select_table_taken_hint')}
      onChoose={selectTable}
      onClose={onClose}
    />
  );
}
