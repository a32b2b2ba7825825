import clsx from 'clsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import style from './PurchaseRow.module.css';
import { dayOf, moneyText, type Purchase, payoutKey } from './purchase.ts';

interface Props {
  purchase: Purchase;
  currency: string;
  onPress: () => void;
}

export function PurchaseRow({ purchase, currency, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { purchaseNumber, sellerName, status, totalCents, payoutMethod } = purchase;
  const isCancelled = status === 'CANCELLED';
  const total = moneyText(totalCents, currency);
  return (
    <li className={style.item}>
      <button type="button" className={clsx(style.row, isCancelled && style.cancelled)} onClick={onPress}>
        <span className={style.number}>{purchaseNumber}</span>
        <span className={style.about}>
          <b>{sellerName}</b>
          <span>
            {[dayOf(purchase), t(payoutKey(payoutMethod))].filter(Boolean).join(' · ')}
            {isCancelled && (
              <>
                {' · '}
                <em>{t('purchase_status_cancelled')}</em>
              </>
            )}
          </span>
        </span>
        <span className={style.total}>{isCancelled ? <s>{total}</s> : total}</span>
      </button>
    </li>
  );
}
