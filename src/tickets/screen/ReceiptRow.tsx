import { memo } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { paidWithCustomerCard } from '../../loyalty/bookedCardBalances.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { openRefund } from '../refunds/refundStore.ts';
import { openVoid } from '../voids/doStorno.ts';
import style from './ReceiptRow.module.css';
import { FurtherActions, TicketRow } from './TicketRow.tsx';
import { isCancelled, isPaidInList, statusChip } from './ticketRules.ts';

interface Props {
  receipt: OrderRecord;
  /** Under the tab of finished receipts, where they can be taken back. */
  isDone: boolean;
  onView: (receipt: OrderRecord) => void;
}

/** Drawn again only when its props change: keep `onView` the same. */
export const ReceiptRow = memo(function ReceiptRow({ receipt, isDone, onView }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { tone, key } = statusChip(receipt);
  const canEnd = isDone && !isCancelled(receipt);
  const isPaid = isPaidInList(receipt);
  return (
    <TicketRow
      ticket={receipt}
      place={orderDisplayNumber(receipt)}
      meta={
        <>
          {tone === 'success' && key ? (
            <span className={style.usual}>{t(key)}</span>
          ) : (
            <Badge tone={tone} text={key ? t(key) : '—'} />
          )}
          {receipt.tableNumber && <span>{`${t('table')} ${receipt.tableNumber}`}</span>}
        </>
      }
      inColumns={isDone}
      actions={
        <>
          <Button onPress={() => onView(receipt)}>{t('view')}</Button>
          {canEnd && isPaid && (
            <FurtherActions>
              <Button onPress={() => openRefund(receipt)}>{t('tab_return')}</Button>
              {!paidWithCustomerCard(receipt) && (
                <Button onPress={() => openRefund(receipt, true)}>{t('exchange_button')}</Button>
              )}
            </FurtherActions>
          )}
          {canEnd && !isPaid && (
            <Button kind="remove" onPress={() => openVoid(receipt)}>
              {t('tab_storno')}
            </Button>
          )}
        </>
      }
    />
  );
});
