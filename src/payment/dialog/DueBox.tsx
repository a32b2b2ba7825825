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
  const hasPaid = legsCents > 0 || pointsCents > 0;
  const isPartlyPaid = hasPaid && restCents > 0;
  // What the guest still has to pay is the number that counts.
  const [title, cents] = isPartlyPaid
    ? [t('remaining'), restCents]
    : [t(hasPaid ? 'paid' : 'pay_amount'), grandTotalCents];
  return (
    <div className={style.due}>
      <div className={style.total}>
        <div>
          <span className={style.title}>{title}</span>
          {tipCents > 0 && <span className={style.muted}>{`${t('receipt_tip')}: ${formatChf(tipCents)}`}</span>}
        </div>
        <output className={style.amount} aria-label={title}>
          <small>CHF</small> {formatFrancs(cents)}
        </output>
      </div>
      {pointsCents > 0 && (
        <div className={clsx(style.rest, style.points)}>{`${t('pay_vpoints')}: -${formatChf(pointsCents)}`}</div>
      )}
      {/* Its place is kept free, so that the first part of a split payment moves no key. */}
      {(isPartlyPaid || !eurMode) && (
        <div className={style.rest}>
          {isPartlyPaid && legsCents > 0 && (
            <span className={style.muted}>{`${t('paid')} ${formatChf(legsCents)}`}</span>
          )}
          {isPartlyPaid && <span className={style.muted}>{`${t('total')} ${formatChf(grandTotalCents)}`}</span>}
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
