import clsx from 'clsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, formatFrancs } from '../../money.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import style from './DueBox.module.css';

/** What there is to pay, always in sight above everything else. */
export function DueBox() {
  const t = useLanguageStore((state) => state.t);
  const { grandTotalCents, tipCents, legsCents, openCents, pointsCents, dueCents, ...euros } = usePaymentAmounts();
  const { eurMode, eurRate, eurDueCents } = euros;
  const isSplitMode = usePaymentStore((state) => state.isSplitMode);
  const restCents = isSplitMode ? openCents : dueCents;
  const isPartlyPaid = (legsCents > 0 || pointsCents > 0) && restCents > 0;
  return (
    <div className={style.due}>
      <div className={style.total}>
        <div>
          <span className={style.title}>{t('pay_amount')}</span>
          {tipCents > 0 && <span className={style.muted}>{`${t('receipt_tip')}: ${formatChf(tipCents)}`}</span>}
        </div>
        <output className={style.amount} aria-label={t('pay_amount')}>
          <small>CHF</small> {formatFrancs(grandTotalCents)}
        </output>
      </div>
      {pointsCents > 0 && (
        <div className={clsx(style.rest, style.points)}>{`${t('pay_vpoints')}: -${formatChf(pointsCents)}`}</div>
      )}
      {/* Its place is kept free, so that the first part of a split payment moves no key. */}
      {(isPartlyPaid || !eurMode) && (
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
