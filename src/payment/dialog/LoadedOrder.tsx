import clsx from 'clsx';
import { useCartStore } from '../../cart/cartStore.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { settleBlockMessageKey } from '../../service/orders/payable.ts';
import { usePaymentStore } from '../paying/paymentStore.ts';
import style from './LoadedOrder.module.css';

/** How the amount of a loaded order comes about, and why it may not be charged. */
export function LoadedOrder() {
  const t = useLanguageStore((state) => state.t);
  const cart = useCartStore();
  const isChecked = usePaymentStore((state) => state.loadedRefreshState === 'pending');
  if (!isLoadedOrderLocked(cart)) return null;
  const summary = cart.getLoadedOrderSummary();
  const blockReason = cart.getSettleBlockReason();
  return (
    <section className={style.order}>
      {summary && <h3>{t('loaded_order_title')}</h3>}
      {summary?.rows.map(({ key, cents, hint }) => (
        <p key={key} className={clsx(style.row, key === 'payable' && style.payable)}>
          <span>{t(`loaded_order_row_${key}`) + (hint ? ` …${hint}` : '')}</span>
          <span>{`${cents < 0 ? '-' : ''}${formatChf(Math.abs(cents))}`}</span>
        </p>
      ))}
      {!summary && <p>{t('loaded_order_no_payable_hint')}</p>}
      {isChecked && <p>{t('loaded_order_checking')}</p>}
      {blockReason && (
        <p className={style.refused} role="alert">
          {t(settleBlockMessageKey(blockReason))}
        </p>
      )}
    </section>
  );
}
