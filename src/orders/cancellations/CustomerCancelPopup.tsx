import clsx from 'clsx';
import { Printer } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { fulfilmentText } from '../../printing/layouts/fulfilmentText.ts';
import { formatScheduledWhen, scheduledLabelKey } from '../../service/orders/scheduledOrder.ts';
import { tableText } from '../../service/orders/tableText.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { useProductName } from '../../shop/products/useProductName.ts';
import { Button } from '../../ui/Button.tsx';
import { OpensByItself } from '../../ui/OpensByItself.tsx';
import { acknowledgeCustomerCancel, retryCustomerCancelPrint } from '../incomingOrders.ts';
import { OrderRow } from '../OrderLines.tsx';
import { OrderLabels, OrderPopup } from '../popup/OrderPopup.tsx';
import style from './CustomerCancelPopup.module.css';
import { type CustomerCancelEntry, moneyKey, type NoticeView, printStatusMessage } from './cancelNotice.ts';
import { useCustomerCancelStore } from './customerCancelStore.ts';

/** Tells of the orders that their customers cancelled, one at a time, until each is acknowledged. */
export function CustomerCancelPopup() {
  const [entry, ...others] = useCustomerCancelStore((state) => state.entries);
  const [isRetrying, setRetrying] = useState(false);
  if (!entry) return null;
  const retry = async () => {
    if (isRetrying) return;
    setRetrying(true);
    await retryCustomerCancelPrint(entry.orderId).finally(() => setRetrying(false));
  };
  return (
    <OpensByItself key={entry.orderId} onFailed={() => leaveOut(entry)}>
      <CancelledOrder entry={entry} moreCount={others.length} isRetrying={isRetrying} onRetry={() => void retry()} />
    </OpensByItself>
  );
}

function leaveOut({ orderId, view }: CustomerCancelEntry): void {
  const { t } = useLanguageStore.getState();
  acknowledgeCustomerCancel(orderId);
  showAlert(`${t('customer_cancel_title')} ${view.number}`, t('customer_cancel_text'));
}

interface Props {
  entry: CustomerCancelEntry;
  moreCount: number;
  isRetrying: boolean;
  onRetry: () => void;
}

function CancelledOrder({ entry, moreCount, isRetrying, onRetry }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const { orderId, receivedAt, view, print, failedPrinters } = entry;
  const { fulfillmentType, tableNumber, customerName, scheduledFor } = view;
  const status = printStatusMessage(entry);
  return (
    <OrderPopup
      label={`${t('customer_cancel_title')} ${view.number}`}
      className={style.cancelled}
      announced
      flag={t('customer_cancel_badge')}
      time={receivedAt}
      aside={moreCount > 0 ? t('customer_cancel_more', { n: moreCount }) : undefined}
      footer={
        <>
          {print === 'failed' && failedPrinters.length > 0 && (
            <Button main disabled={isRetrying} onPress={onRetry}>
              {t('print_retry')}
            </Button>
          )}
          <Button
            kind="primary"
            main
            label={`${t('customer_cancel_ack')} ${view.number}`}
            onPress={() => acknowledgeCustomerCancel(orderId)}
          >
            {t('customer_cancel_ack')}
          </Button>
        </>
      }
    >
      <div className={style.title}>
        <h2>{t('customer_cancel_title')}</h2>
        {view.number && <p>{`${t('kitchen_order_no')} ${view.number}`}</p>}
      </div>
      <div className={style.stop}>
        <b>{t('customer_cancel_text')}</b>
        <p>{t(moneyKey(view))}</p>
      </div>
      <OrderLabels
        items={[
          { text: fulfillmentType && fulfilmentText(fulfillmentType, t) },
          { text: tableText(tableNumber, t) },
          { text: customerName },
          {
            text:
              scheduledFor &&
              `${t(scheduledLabelKey(fulfillmentType))}: ${formatScheduledWhen(scheduledFor, t, isFood)}`,
            later: true,
          },
        ]}
      />
      <Lines view={view} />
      <p className={clsx(style.print, style[status.level])} role={status.level === 'error' ? 'alert' : undefined}>
        <Printer />
        {t(status.key, status.params)}
      </p>
    </OrderPopup>
  );
}

function Lines({ view: { items } }: { view: NoticeView }) {
  const t = useLanguageStore((state) => state.t);
  const nameOf = useProductName();
  if (!items.length) return <p className={clsx(style.lines, style.none)}>{t('customer_cancel_no_items')}</p>;
  return (
    <ul className={style.lines}>
      {items.map(({ quantity, measured, productId, productName, optionsText, note }, index) => (
        <OrderRow
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are only shown
          key={index}
          amount={measured ?? `${quantity}x`}
          name={nameOf(productId, productName)}
          details={[optionsText, note && `>> ${note}`]}
        />
      ))}
    </ul>
  );
}
