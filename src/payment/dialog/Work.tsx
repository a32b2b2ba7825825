import { CreditCard } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { isCustomerCardPaymentType, isExternalTerminalType, isOnlineDepositType } from '../../shop/paymentType.ts';
import { DeviceState } from '../../ui/DeviceState.tsx';
import { useCardProviders } from '../cards/cardTerminals.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import style from './Work.module.css';

/** Whether a card terminal has the right half of the dialog, where the keypad stands for cash. */
export function useShowsWork(): boolean {
  const { selectedType, isSplitMode } = usePaymentStore();
  const { coversSale } = usePaymentAmounts();
  const hasTerminal = useCardProviders().length > 0;
  const isCard =
    !!selectedType &&
    !selectedType.isCash &&
    !isExternalTerminalType(selectedType) &&
    !isCustomerCardPaymentType(selectedType) &&
    !isOnlineDepositType(selectedType);
  return isCard && hasTerminal && !isSplitMode && !coversSale;
}

/** What the terminal does and says, in large words; how it ended stands in the same place. */
export function Work() {
  const t = useLanguageStore((state) => state.t);
  const { isCharging, statusText, errorText } = usePaymentStore();
  const { dueCents } = usePaymentAmounts();
  const hasEnded = !isCharging && errorText !== '';
  const words = isCharging ? statusText || t('sumup_processing') : errorText || t('pay_card');
  return (
    <div className={style.work} role={hasEnded ? 'alert' : 'status'}>
      <DeviceState icon={CreditCard} state={isCharging ? 'works' : hasEnded ? 'failed' : 'rests'} words={words} />
      <p className={style.charge}>{formatChf(dueCents)}</p>
      <p className={style.hint}>{isCharging && t('card_cancel_at_terminal')}</p>
    </div>
  );
}
