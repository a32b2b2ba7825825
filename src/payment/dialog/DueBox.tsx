import clsx from 'clsx';
import type { ReactNode } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { formatChf, formatFrancs } from '../../cart/money.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { settleBlockMessageKey } from '../../tickets/loadedSettle.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import style from './DueBox.module.css';

function Row({ label, cents, className }: { label: ReactNode; cents: number; className?: string | undefined }) {
  return (
    <>
      <span className={className}>{label}</span>
      <span className={clsx(style.money, className)}>{`${cents < 0 ? '-' : ''}${formatChf(Math.abs(cents))}`}</span>
    </>
  );
}

/** How the amount of a loaded order comes about, and why it may not be charged. */
function LoadedOrder() {
  const t = useLanguageStore((state) => state.t);
  const cart = useCartStore();
  const isChecked = usePaymentStore((state) => state.loadedRefreshState === 'pending');
  if (!isLoadedOrderLocked(cart)) return null;
  const summary = cart.getLoadedOrderSummary();
  const blockReason = cart.getSettleBlockReason();
  return (
    <>
      {summary && <strong className={style.whole}>{t('loaded_order_title')}</strong>}
      {summary?.rows.map(({ key, cents, hint }) => (
        <Row
          key={key}
          label={t(`loaded_order_row_${key}`) + (hint ? ` …${hint}` : '')}
          cents={cents}
          className={key === 'payable' ? style.strong : style.muted}
        />
      ))}
      {!summary && <span className={clsx(style.whole, style.muted)}>{t('loaded_order_no_payable_hint')}</span>}
      {isChecked && <span className={clsx(style.whole, style.muted)}>{t('loaded_order_checking')}</span>}
      {blockReason && (
        <span className={clsx(style.whole, style.refused)} role="alert">
          {t(settleBlockMessageKey(blockReason))}
        </span>
      )}
    </>
  );
}

/** What there is to pay. */
export function DueBox() {
  const t = useLanguageStore((state) => state.t);
  const { grandTotalCents, tipCents, legsCents, openCents, pointsCents, dueCents, ...euros } = usePaymentAmounts();
  const { eurMode, eurRate, eurDueCents } = euros;
  const isSplitMode = usePaymentStore((state) => state.isSplitMode);
  const isLocked = useCartStore(isLoadedOrderLocked);
  const restCents = isSplitMode ? openCents : dueCents;
  const isPartlyPaid = (legsCents > 0 || pointsCents > 0) && restCents > 0;
  return (
    <div className={style.due}>
      <div>
        <span className={style.title}>{t('pay_amount')}</span>
        {tipCents > 0 && <span className={style.muted}>{`${t('receipt_tip')}: ${formatChf(tipCents)}`}</span>}
      </div>
      <output className={style.amount} aria-label={t('pay_amount')}>
        <small>CHF</small> {formatFrancs(grandTotalCents)}
      </output>
      <LoadedOrder />
      {pointsCents > 0 && <Row label={t('pay_vpoints')} cents={-pointsCents} className={style.points} />}
      {/* Its place is kept free, so that the first part of a split payment moves no key. */}
      {(isPartlyPaid || !(isLocked || eurMode)) && (
        <div className={style.rest}>
          {legsCents > 0 && <span className={style.muted}>{`${t('paid')} ${formatChf(legsCents)}`}</span>}
          {isPartlyPaid && <strong>{`${t('remaining')} ${formatChf(restCents)}`}</strong>}
        </div>
      )}
      {eurMode && (
        <div className={style.rest}>
          <span className={style.muted}>{`(1 € = ${eurRate.toFixed(2)} CHF)`}</span>
          <strong>{`${t('eur_due')}: € ${formatFrancs(eurDueCents)}`}</strong>
        </div>
      )}
    </div>
  );
}
