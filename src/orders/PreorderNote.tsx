import { AlarmClock } from 'lucide-react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { formatScheduledWhen, isScheduledOrder, scheduledLabelKey } from '../service/orders/scheduledOrder.ts';
import { useBusinessMode } from '../shop/businessMode.ts';
import style from './PreorderNote.module.css';

interface Props {
  order: OrderRecord;
  /** Says also how the order leaves the house. */
  withWay?: boolean;
}

/** The time that the customer of a pre-order has chosen; nothing for any other order. */
export function PreorderNote({ order, withWay }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  if (!isScheduledOrder(order)) return null;
  const when = formatScheduledWhen(order.scheduledFor, t, isFood);
  return (
    <p className={style.note}>
      <AlarmClock />
      <span>
        {t('preorder_badge')}
        {withWay ? ' — ' : ': '}
        <b>{withWay ? `${t(scheduledLabelKey(order.fulfillmentType))}: ${when}` : when}</b>
      </span>
    </p>
  );
}
