import { memo } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import style from './ReceiptRow.module.css';
import { TakeBack } from './TakeBack.tsx';
import { TicketRow } from './TicketRow.tsx';
import { statusChip } from './ticketRules.ts';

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
          {isDone && <TakeBack receipt={receipt} />}
        </>
      }
    />
  );
});
