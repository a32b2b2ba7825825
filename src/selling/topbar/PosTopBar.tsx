import { RefreshCw, SquarePlus } from 'lucide-react';
import type { MenuProduct } from '../../cart/catalogue.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './PosTopBar.module.css';

interface Props {
  onRefresh: () => void;
  /** What the search looks through, inactive products included. */
  products: readonly MenuProduct[];
  onPickProduct: (product: MenuProduct) => void;
  onCustomItem?: () => void;
}

/** The strip above the products. Search, fulfilment, tables and breaks are still to come. */
export function PosTopBar({ onRefresh, onCustomItem }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.bar}>
      <IconButton icon={RefreshCw} label={t('refresh')} onPress={onRefresh} />
      {onCustomItem && <IconButton icon={SquarePlus} label={t('custom_item_title')} onPress={onCustomItem} />}
    </div>
  );
}
