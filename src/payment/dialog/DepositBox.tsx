import clsx from 'clsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { applyDeposit, removeDeposit } from '../paying/deposit.ts';
import { usePaymentStore } from '../paying/paymentStore.ts';
import style from './DepositBox.module.css';

/** What the guests paid online for their reservation. */
export function DepositBox() {
  const t = useLanguageStore((state) => state.t);
  const { reservationDeposit: deposit, depositNotice, paidSplitLegs, paying } = usePaymentStore();
  if (!deposit && !depositNotice) return null;
  const leg = paidSplitLegs.find(({ isDeposit }) => isDeposit);
  const typeName = deposit?.paymentTypeName ? `${deposit.paymentTypeName} · ` : '';
  return (
    <section className={clsx(style.box, deposit ? !leg && style.waiting : style.warning)}>
      <div>
        <h3>{t('reservations_deposit_pay_title')}</h3>
        {deposit?.customerName && <strong>{deposit.customerName}</strong>}
        {deposit && (
          <p>
            {typeName}
            {t('reservations_deposit_pay_available', { amount: formatFrancs(deposit.availableCents) })}
          </p>
        )}
        {deposit && leg && (
          <strong>{t('reservations_deposit_applied_line', { amount: formatFrancs(leg.amountCents) })}</strong>
        )}
        {depositNotice && <p className={style.notice}>{depositNotice}</p>}
      </div>
      {deposit && (
        <Button
          key={leg ? 'remove' : 'apply'}
          kind={leg ? 'secondary' : 'go'}
          disabled={paying}
          onPress={() => (leg ? removeDeposit() : applyDeposit(deposit))}
        >
          {t(leg ? 'reservations_deposit_remove' : 'reservations_deposit_apply')}
        </Button>
      )}
    </section>
  );
}
