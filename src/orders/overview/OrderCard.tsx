import clsx from 'clsx';
import { ChevronRight, type LucideIcon, Monitor, ShoppingBag, Smartphone, Utensils, X } from 'lucide-react';
import { memo } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type OrderLine, type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { Badge } from '../../ui/Badge.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { Money } from '../../ui/Money.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { PreorderNote } from '../PreorderNote.tsx';
import style from './OrderCard.module.css';
import { acceptOrder, rejectOrder } from './orderActions.ts';
import { isOrderPaid, sourceKind } from './orderLists.ts';
import type { OrdersVisit } from './ordersVisit.ts';
import { orderTime, orderTitle, statusLabel, statusTone } from './orderTexts.ts';

const SHOWN_LINES = 6;

interface Props {
  order: OrderRecord;
  visit: OrdersVisit;
  /** Whether a tap on the card of this order means this order. */
  isSteady: (id: string) => boolean;
}

/** The lists come anew every few seconds, mostly as they were. */
const isAsBefore = (before: Props, next: Props): boolean =>
  before.order === next.order || JSON.stringify(before.order) === JSON.stringify(next.order);

export const OrderCard = memo(function OrderCard({ order, visit, isSteady }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { orderNumber, ticketNumber, customerName, paymentMethod, status } = order;
  const number = orderDisplayNumber(order);
  const title = orderTitle(order, t);
  const isPaid = isOrderPaid(order);
  const waits = status === 'SUBMITTED';
  const items = order.items ?? [];
  const more = items.length - SHOWN_LINES;
  const moreItems = more > 0 && <p className={style.muted}>{`+ ${more} ${t('more_items', { count: more })}`}</p>;
  const tapped = (action: () => void) => () => {
    if (isSteady(order.id)) action();
  };
  return (
    <article className={clsx(style.card, waits && style.waits)}>
      <header>
        <Source order={order} />
        <div className={style.name}>
          <h2>
            <span>{title.name}</span> {title.number && <b>{title.number}</b>}
          </h2>
          <p>{[orderNumber || ticketNumber, customerName].filter(Boolean).join(' · ')}</p>
        </div>
        <div className={style.sum}>
          <Money cents={order.totalCents ?? 0} />
          <p className={isPaid ? style.paid : style.unpaid}>{t(isPaid ? 'order_paid' : 'order_not_paid')}</p>
        </div>
      </header>
      <p className={style.meta}>
        <Badge tone={statusTone(order)} text={statusLabel(order, t)} />
        {paymentMethod === 'at_store' && !isPaid && <Badge tone="warning" text={t('come_pay_not_paid')} />}
        <span>{orderTime(order)}</span>
        <span>{`${items.length} ${t('pieces', { count: items.length })}`}</span>
      </p>
      {paymentMethod === 'at_store' && waits && <p className={style.waiting}>{t('customer_waiting')}</p>}
      <PreorderNote order={order} withWay />
      <ul>
        {items.slice(0, SHOWN_LINES).map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines may lack an id, and are only shown
          <Line key={index} line={line} />
        ))}
      </ul>
      {waits && moreItems}
      <footer>
        {waits && (
          <>
            <IconButton icon={X} label={`${t('order_void')} ${number}`} onPress={tapped(() => rejectOrder(order))} />
            <WorkButton
              kind="primary"
              main
              label={`${t('accept')} ${number}`}
              work={async () => isSteady(order.id) && acceptOrder(order, visit)}
            >
              {t('accept')}
            </WorkButton>
          </>
        )}
        {!waits && moreItems}
        <span className={style.open}>
          <IconButton
            icon={ChevronRight}
            label={`${t('order_detail')} ${number}`}
            onPress={tapped(() => visit.select(order))}
          />
        </span>
      </footer>
    </article>
  );
}, isAsBefore);

function Source({ order }: Pick<Props, 'order'>) {
  const kind = sourceKind(order);
  const own = order.fulfillmentType === 'PICKUP' ? ShoppingBag : Utensils;
  const icons: Readonly<Record<typeof kind, LucideIcon>> = { online: Smartphone, kiosk: Monitor, pos: own };
  const Icon = icons[kind];
  return <Icon className={clsx(style.source, style[kind])} />;
}

function Line({ line: { quantity, productName, course, optionsText, note } }: { line: OrderLine }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <li>
      <b>{`${quantity ?? 1}x`}</b>
      <span>
        {productName}
        {!!course && <i>{`  •  ${t('receipt_course')} ${course}`}</i>}
        {optionsText && <small> {optionsText}</small>}
        {note && <em>{`> ${note}`}</em>}
      </span>
    </li>
  );
}
