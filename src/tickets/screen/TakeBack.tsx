import { useLanguageStore } from '../../i18n/languageStore.ts';
import { paidWithCustomerCard } from '../../loyalty/bookedCardBalances.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Button } from '../../ui/Button.tsx';
import { openRefund } from '../refunds/refundStore.ts';
import { openVoid } from '../voids/doStorno.ts';
import { FurtherActions } from './TicketRow.tsx';
import { isCancelled, isPaidInList } from './ticketRules.ts';

interface Props {
  receipt: OrderRecord;
  /** Something else was open, and makes room. */
  onPress?: () => void;
}

/** What undoes a finished sale: money or goods go back, or nothing was paid yet. */
export function TakeBack({ receipt, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const open = (dialog: () => void) => () => {
    onPress?.();
    dialog();
  };
  if (isCancelled(receipt)) return null;
  if (!isPaidInList(receipt))
    return (
      <Button kind="remove" onPress={open(() => openVoid(receipt))}>
        {t('tab_storno')}
      </Button>
    );
  return (
    <FurtherActions>
      <Button onPress={open(() => openRefund(receipt))}>{t('tab_return')}</Button>
      {!paidWithCustomerCard(receipt) && (
        <Button onPress={open(() => openRefund(receipt, true))}>{t('exchange_button')}</Button>
      )}
    </FurtherActions>
  );
}
