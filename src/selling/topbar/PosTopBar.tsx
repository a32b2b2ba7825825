import { Clock, Coffee, Play, RefreshCw, Search, SquarePlus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { TimeclockModal } from '../../shifts/timeclock/TimeclockModal.tsx';
import { useBusinessMode } from '../../shop/businessMode.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { keepTablesCurrent, useTableListStore } from '../../tables/tableListStore.ts';
import { Button } from '../../ui/Button.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { useWidth } from '../../ui/useWidth.ts';
import { OfflineQueueModal } from '../../unsent/OfflineQueueModal.tsx';
import { useOnBreak } from '../CoveredInBreak.tsx';
import { useSellingStore } from '../sellingStore.ts';
import { TablePicker } from '../tables/TablePicker.tsx';
import { BreakMenu } from './BreakMenu.tsx';
import { handleShortBreak } from './breaks.ts';
import { customItemButtonCompact } from './customItemButton.ts';
import { FulfillmentToggle } from './FulfillmentToggle.tsx';
import { OfflineBadge } from './OfflineBadge.tsx';
import { PinOfferDialog } from './PinOfferDialog.tsx';
import style from './PosTopBar.module.css';
import { ProductSearchDialog } from './ProductSearchDialog.tsx';
import { markPinOfferSeen, shouldOfferPin } from './pinOffer.ts';
import { StackButton } from './StackButton.tsx';
import { TableButton } from './TableButton.tsx';

interface Props {
  onRefresh: () => void;
  /** What the search looks through, inactive products included. */
  products: readonly MenuProduct[];
  onPickProduct: (product: MenuProduct) => void;
  onCustomItem?: () => void;
}

const TABLES_EVERY_MS = 30_000;

type TopBarDialog = 'search' | 'offlineQueue' | 'timeclock' | 'break' | 'pinOffer' | 'tables';

/**
 * The strip above the products: what is searched, for whom and where the sale is, and the way into a break. Whatever comes
 * and goes in it has a place that stays free: else a double tap would press the neighbour that moves under the finger.
 */
export function PosTopBar({ onRefresh, products, onPickProduct, onCustomItem }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const onBreak = useOnBreak();
  const [dialog, setDialog] = useState<TopBarDialog | null>(null);
  const isLocked = useAuthStore((state) => state.isLocked);
  // The offer is for whoever was here; the next one to sign in may be somebody else.
  if (isLocked && dialog === 'pinOffer') setDialog(null);
  const [bar, barWidth] = useWidth();
  const [rightCluster, rightClusterWidth] = useWidth();
  useEffect(
    () => (isFood ? keepTablesCurrent(useTableListStore.getState().load, TABLES_EVERY_MS) : undefined),
    [isFood],
  );

  const close = () => setDialog(null);
  const lock = () => void useAuthStore.getState().lockRegister();
  const toggleBreak = () => {
    close();
    void handleShortBreak();
  };
  const offerPinOrLock = async () => {
    const offersPin = await shouldOfferPin();
    // Whoever left the screen meanwhile would not see the offer.
    if (offersPin && useSellingStore.getState().opening) setDialog('pinOffer');
    else lock();
  };
  const confirmLock = () => {
    close();
    showAlert(t('pause_lock_confirm_title'), t('pause_lock_confirm_msg'), [
      { label: t('cancel'), kind: 'cancel' },
      { label: t('pause_lock'), onPress: () => void offerPinOrLock() },
    ]);
  };
  const finishPinOffer = () => {
    close();
    void markPinOfferSeen();
    lock();
  };

  return (
    <div className={style.container}>
      <div ref={bar} className={style.bar}>
        <IconButton icon={RefreshCw} label={t('refresh')} onPress={onRefresh} />
        <IconButton icon={Search} label={t('product_search')} disabled={onBreak} onPress={() => setDialog('search')} />
        {onCustomItem &&
          (customItemButtonCompact({ isFood, barWidth, rightClusterWidth }) ? (
            <IconButton icon={SquarePlus} label={t('custom_item_title')} disabled={onBreak} onPress={onCustomItem} />
          ) : (
            <Button icon={SquarePlus} disabled={onBreak} onPress={onCustomItem}>
              {t('custom_item_title')}
            </Button>
          ))}
        <div className={style.middle}>
          <OfflineBadge onPress={() => setDialog('offlineQueue')} />
        </div>
        <div ref={rightCluster} className={style.right}>
          {isFood && <FulfillmentToggle />}
          <IconButton icon={Clock} label={t('timeclock_title')} quiet onPress={() => setDialog('timeclock')} />
          <div className={style.break}>
            {onBreak ? (
              <StackButton icon={Play} label={t('pause_end')} on onPress={toggleBreak} />
            ) : (
              <StackButton icon={Coffee} label={t('pause_button')} onPress={() => setDialog('break')} />
            )}
          </div>
          {isFood && <TableButton onPress={() => setDialog('tables')} />}
        </div>
      </div>
      {dialog === 'search' && <ProductSearchDialog products={products} onPick={onPickProduct} onClose={close} />}
      {dialog === 'break' && <BreakMenu onBreak={toggleBreak} onLock={confirmLock} onClose={close} />}
      {dialog === 'pinOffer' && <PinOfferDialog onAnswered={finishPinOffer} />}
      {dialog === 'tables' && <TablePicker onClose={close} />}
      <OfflineQueueModal visible={dialog === 'offlineQueue'} onClose={close} />
      <TimeclockModal visible={dialog === 'timeclock'} onClose={close} />
    </div>
  );
}
