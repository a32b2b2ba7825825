import clsx from 'clsx';
import { AlarmClock, Bike, type LucideIcon, MessageSquareText, ShoppingBag, Utensils } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { fulfilmentText } from '../../printing/layouts/fulfilmentText.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { formatScheduledFor, isScheduledOrder, scheduledLabelKey } from '../../service/orders/scheduledOrder.ts';
import { tableText } from '../../service/orders/tableText.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { useProductName } from '../../shop/products/useProductName.ts';
import { Button } from '../../ui/Button.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { acceptOrder, askToReject, useAnswerStore } from '../actions/answerOrder.ts';
import { isOrderUncertain } from '../actions/uncertainOrders.ts';
import { OrderLines } from '../OrderLines.tsx';
import { asksPrepTime } from '../orderPopupRules.ts';
import { isOrderPaid } from '../overview/orderLists.ts';
import style from './IncomingOrder.module.css';
import { OrderLabels, OrderPopup } from './OrderPopup.tsx';
import { PrepTime } from './PrepTime.tsx';

const LINES_SHOWN = 8;
const USUAL_MINUTES = 15;

const FULFILMENT_ICONS: Readonly<Record<string, LucideIcon>> = {
  DELIVERY: Bike,
  PICKUP: ShoppingBag,
  DINE_IN: Utensils,
};

/** An order that rings until somebody answers it, also while the register is locked. */
export function IncomingOrder({ order }: { order: OrderRecord }) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const answering = useAnswerStore((state) => state.answering?.action);
  const [minutes, setMinutes] = useState<number>();

  const isScheduled = isScheduledOrder(order);
  const isPreOrder = isScheduled && isFood;
  const badge = t(isPreOrder ? 'preorder_badge' : 'new_order_alert');
  const isPaid = isOrderPaid(order);
  const accept = () => {
    if (asksPrepTime(isFood, isScheduled) && !minutes) setMinutes(USUAL_MINUTES);
    else void acceptOrder(order, minutes);
  };
  return (
    <OrderPopup
      label={`${badge} ${order.orderNumber ?? ''}`}
      className={clsx(style.order, isPreOrder && style.preOrder)}
      flag={badge}
      time={order.createdAt}
      footer={
        <>
          {minutes === undefined ? (
            <Button
              kind="remove"
              main
              busy={answering === 'reject'}
              label={`${t('reject')} ${order.orderNumber ?? ''}`}
              onPress={() => askToReject(order)}
            >
              {t('reject')}
            </Button>
          ) : (
            <Button main onPress={() => setMinutes(undefined)}>
              {t('back')}
            </Button>
          )}
          {/* With the time chosen it is another button: the second half of a double tap belongs to the first. */}
          <Button key={String(!minutes)} kind="primary" main busy={answering === 'accept'} onPress={accept}>
            {t(isPreOrder ? 'preorder_accept_now' : 'accept')}
          </Button>
        </>
      }
    >
      <h2 className={style.number}>{order.orderNumber}</h2>
      {isOrderUncertain(order.id) && (
        <div className={style.notice} role="alert">
          <Notice tone="danger" text={t('order_uncertain_hint')} />
        </div>
      )}
      {isPreOrder && <ChosenTime order={order} />}
      <OrderLabels
        items={[
          {
            text: order.fulfillmentType && fulfilmentText(order.fulfillmentType, t),
            icon: FULFILMENT_ICONS[order.fulfillmentType ?? ''],
          },
          { text: tableText(order.tableNumber, t) },
          { text: order.customerName },
        ]}
      />
      <Lines items={order.items ?? []} note={order.note} />
      <p className={style.total}>
        <span>{t('total')}</span>
        <span className={isPaid ? style.paid : style.unpaid}>{t(isPaid ? 'order_paid' : 'order_not_paid')}</span>
        <b>{formatChf(order.totalCents ?? 0)}</b>
      </p>
      {minutes !== undefined && <PrepTime minutes={minutes} onChange={setMinutes} />}
    </OrderPopup>
  );
}

/** When the customer wants it. */
function ChosenTime({ order: { fulfillmentType, scheduledFor } }: { order: OrderRecord }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.chosenTime}>
      <p>
        <AlarmClock />
        {t(scheduledLabelKey(fulfillmentType))}
      </p>
      <b>{formatScheduledFor(scheduledFor, t)}</b>
      <small>{t('preorder_hint')}</small>
    </div>
  );
}

function Lines({ items, note }: { items: NonNullable<OrderRecord['items']>; note: OrderRecord['note'] }) {
  const t = useLanguageStore((state) => state.t);
  const nameOf = useProductName();
  const shown = items
    .slice(0, LINES_SHOWN)
    .map((line) => ({ ...line, productName: nameOf(line.productId ?? '', line.productName ?? '') }));
  const more = items.length - LINES_SHOWN;
  return (
    <div className={style.lines}>
      {note && (
        <div className={style.remark}>
          <Notice icon={MessageSquareText} text={note} />
        </div>
      )}
      <OrderLines items={shown} />
      {more > 0 && <p className={style.more}>{`+${more} ${t('more_items', { count: more })}`}</p>}
    </div>
  );
}
