import clsx from 'clsx';
import { ChevronDown } from 'lucide-react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useTableListStore } from '../../tables/tableListStore.ts';
import { Spinner } from '../../ui/Spinner.tsx';
import style from './PosTopBar.module.css';

/** The table of the cart, where guests sit. */
export function TableButton({ onPress }: { onPress: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const isSeated = useCartStore((cart) => cart.fulfillmentType === 'DINE_IN');
  const tableNumber = useCartStore((cart) => cart.tableNumber);
  const joining = useTableListStore((state) => state.joining);
  return (
    <button
      type="button"
      className={clsx(style.table, !isSeated && style.away)}
      aria-label={t('table_select_title')}
      aria-busy={joining}
      disabled={joining}
      onClick={onPress}
    >
      <span>{t('table_label')}</span>
      <b className={tableNumber ? undefined : style.none}>
        {joining ? <Spinner /> : <span>{tableNumber || '—'}</span>}
        <ChevronDown />
      </b>
    </button>
  );
}
