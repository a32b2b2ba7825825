import { CalendarCheck, CircleCheck, CreditCard, IdCard, TriangleAlert } from 'lucide-react';
import { overpaidCents } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, formatFrancs } from '../../money.ts';
import { isCustomerCardPaymentType, isExternalTerminalType, isOnlineDepositType } from '../../shop/paymentType.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { changeOfLastLeg } from '../paying/paymentAmounts.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import { Change } from './Change.tsx';
import style from './PaymentState.module.css';
import { useShowsWork, Work } from './Work.tsx';

/** All is paid. What the guest gets back of the last leg stays in sight until the sale is completed. */
function Paid() {
  const t = useLanguageStore((state) => state.t);
  const changeCents = usePaymentStore((state) => changeOfLastLeg(state.paidSplitLegs));
  const { grandTotalCents, openCents, pointsCoverAll } = usePaymentAmounts();
  const excessCents = pointsCoverAll ? 0 : overpaidCents(openCents);
  return (
    <div className={style.state}>
      {excessCents > 0 ? (
        <EmptyState icon={TriangleAlert} title={t('legs_overpaid_label', { amount: formatFrancs(excessCents) })} />
      ) : (
        <EmptyState icon={CircleCheck} title={t('paid')} hint={formatChf(grandTotalCents)} />
      )}
      {changeCents > 0 && <Change cents={changeCents} />}
    </div>
  );
}

/** In place of the keypad while nothing is to be typed: where the money comes from, or that it is all there. */
export function PaymentState() {
  const t = useLanguageStore((state) => state.t);
  const selectedType = usePaymentStore((state) => state.selectedType);
  const showsWork = useShowsWork();
  const { coversSale, dueCents } = usePaymentAmounts();
  if (coversSale) return <Paid />;
  if (showsWork) return <Work />;
  const amount = <strong className={style.charge}>{formatChf(dueCents)}</strong>;
  if (isExternalTerminalType(selectedType))
    return <EmptyState icon={CreditCard} title={t('ext_terminal_charge_hint')} hint={amount} />;
  if (isCustomerCardPaymentType(selectedType))
    return <EmptyState icon={IdCard} title={t('ccb_pay_title')} hint={amount} />;
  if (selectedType && isOnlineDepositType(selectedType))
    return <EmptyState icon={CalendarCheck} title={selectedType.name} />;
  if (!selectedType) return null;
  return <EmptyState icon={CreditCard} title={t('no_card_terminal')} />;
}
