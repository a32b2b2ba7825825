import clsx from 'clsx';
import { Printer } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { fulfilmentText } from '../../printing/layouts/fulfilmentText.ts';
import { formatScheduledWhen, scheduledLabelKey } from '../../service/orders/scheduledOrder.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Button } from '../../ui/Button.tsx';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { retryCustomerCancelPrint } from '../incomingOrders.ts';
import { KitchenReadyPopup } from '../kitchenReady/KitchenReadyPopup.tsx';
import { OrderRow } from '../OrderLines.tsx';
import { useRaisedWindow } from '../popup/useRaisedWindow.ts';
import { useSettled } from '../popup/useSettled.ts';
import style from './CustomerCancelPopup.module.css';
import { type CustomerCancelEntry, type NoticeView, printStatusMessage } from './cancelNotice.ts';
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
    <CancelledOrder
      key={entry.orderId}
      entry={entry}
      moreCount={others.length}
      isRetrying={isRetrying}
      onRetry={() => void retry()}
    />
  );
}

interface Props {
  entry: CustomerCancelEntry;
  moreCount: number;
  isRetrying: boolean;
  onRetry: () => void;
}

function CancelledOrder({ entry, moreCount, isRetrying, onRetry }: Props) {
  const t = useLanguageStore((state) => state.t);
  const dismiss = useCustomerCancelStore((state) => state.dismiss);
  const raised = useRaisedWindow();
  const isSettled = useSettled();
  const { orderId, receivedAt, view, print, failedPrinters } = entry;
  const status = printStatusMessage(entry);
  const time = new Date(receivedAt);
  return (
    <Modal
      key={raised}
      label={`${t('customer_cancel_title')} ${view.number}`}
      className={clsx(style.cancelled, !isSettled && style.coming)}
      announced
      light
    >
      <header className={style.head}>
        <b>{t('customer_cancel_badge')}</b>
        <span>{moreCount > 0 && t('customer_cancel_more', { n: moreCount })}</span>
        <time>
          {!Number.isNaN(time.getTime()) && time.toLocaleTimeString('de-CH', { hour: '2-digit', minute: '2-digit' })}
        </time>
      </header>
      <div className={style.title}>
        <h2>{t('customer_cancel_title')}</h2>
        {view.number && <p>{`${t('kitchen_order_no')} ${view.number}`}</p>}
      </div>
      <div className={style.stop}>
        <b>{t('customer_cancel_text')}</b>
        <p>{t(view.moneyCaptured ? 'customer_cancel_money_refund' : 'customer_cancel_money_none')}</p>
      </div>
      <Labels view={view} />
      <Lines view={view} />
      <p className={clsx(style.print, style[status.level])} role={status.level === 'error' ? 'alert' : undefined}>
        <Printer />
        {t(status.key, status.params)}
      </p>
      <footer className={style.foot}>
        {print === 'failed' && failedPrinters.length > 0 && (
          <Button main disabled={isRetrying} onPress={onRetry}>
            {t('print_retry')}
          </Button>
        )}
        <Button
          kind="primary"
          main
          label={`${t('customer_cancel_ack')} ${view.number}`}
          onPress={() => dismiss(orderId)}
        >
          {t('customer_cancel_ack')}
        </Button>
      </footer>
      <KitchenReadyPopup />
    </Modal>
  );
}

function Labels({ view: { fulfillmentType, tableNumber, customerName, scheduledFor } }: { view: NoticeView }) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  return (
    <p className={style.labels}>
      {fulfillmentType && <b>{fulfilmentText(fulfillmentType, t)}</b>}
      {tableNumber && <b>{`${t('table')} ${tableNumber}`}</b>}
      {customerName && <b>{customerName}</b>}
      {scheduledFor && (
        <b className={style.later}>
          {`${t(scheduledLabelKey(fulfillmentType))}: ${formatScheduledWhen(scheduledFor, t, isFood)}`}
        </b>
      )}
    </p>
  );
}

function Lines({ view: { items } }: { view: NoticeView }) {
  const t = useLanguageStore((state) => state.t);
  if (!items.length) return <p className={clsx(style.lines, style.none)}>{t('customer_cancel_no_items')}</p>;
  return (
    <ul className={style.lines}>
      {items.map(({ quantity, measured, productName, optionsText, note }, index) => (
        <OrderRow
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are only shown
          key={index}
          amount={measured ?? `${quantity}x`}
          name={productName}
          details={[optionsText, note && `>> ${note}`]}
        />
      ))}
    </ul>
  );
}
