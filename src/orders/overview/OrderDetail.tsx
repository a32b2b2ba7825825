import { AlarmClock, Check, TriangleAlert } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import {
  nextStatus,
  type OrderRecord,
  orderDisplayNumber,
  STATUS_ACTION_LABEL_KEYS,
} from '../../service/orders/orderRecord.ts';
import { dueCentsFor, readPayable } from '../../service/orders/payable.ts';
import { formatScheduledWhen, isScheduledOrder, scheduledLabelKey } from '../../service/orders/scheduledOrder.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Money } from '../../ui/Money.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { loadShownOrder } from '../actions/loadToRegister.ts';
import { oneAtATime } from '../actions/oneAtATime.ts';
import { OrderLines } from '../OrderLines.tsx';
import style from './OrderDetail.module.css';
import { advanceOrder } from './orderActions.ts';
import { isOrderPaid } from './orderLists.ts';
import { cancelOrder, printOrderReceipt, voidLabelKey } from './orderPapers.ts';
import type { OrdersVisit } from './ordersVisit.ts';
import { fulfillmentLabel, statusLabel, statusTone } from './orderTexts.ts';

const CLOSED = ['CANCELLED', 'CANCELED', 'COMPLETED'];

interface Props {
  order: OrderRecord;
  visit: OrdersVisit;
  /** Opens the selling screen. */
  toCheckout: () => void;
}

/** All of one order, and what can be done with it. */
export function OrderDetail(props: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const { order, visit } = props;
  const isPaid = isOrderPaid(order);
  const payments = order.payments ?? [];
  return (
    <Dialog
      title={orderDisplayNumber(order)}
      size="order"
      onClose={() => visit.select(null)}
      below={<Actions {...props} />}
    >
      <div className={style.detail}>
        {isPaid ? (
          <p className={style.paid}>
            <Check />
            {t('order_paid')}
          </p>
        ) : (
          <p className={style.unpaid}>
            <TriangleAlert />
            {t('order_not_paid_warning')}
          </p>
        )}
        {isScheduledOrder(order) && (
          <div className={style.later}>
            <p>
              <AlarmClock />
              {t('preorder_badge')}
            </p>
            <b>{`${t(scheduledLabelKey(order.fulfillmentType))}: ${formatScheduledWhen(order.scheduledFor, t, isFood)}`}</b>
          </div>
        )}
        <dl className={style.facts}>
          <Fact label={t('status')}>
            <Badge tone={statusTone(order)} text={statusLabel(order, t)} />
          </Fact>
          <Fact label={t('order_detail')}>{fulfillmentLabel(order, t)}</Fact>
          {order.customerName && (
            <Fact label={t('customer')}>
              {order.customerName}
              {order.customerPhone && <small>{order.customerPhone}</small>}
            </Fact>
          )}
          {order.deliveryAddress && <Fact label={t('delivery_address')}>{order.deliveryAddress}</Fact>}
          {order.note && <Fact label={t('note')}>{order.note}</Fact>}
        </dl>
        <section>
          <h3>{t('items_label')}</h3>
          <OrderLines items={order.items ?? []} />
        </section>
        {payments.length > 0 && (
          <section>
            <h3>{t('payment_method')}</h3>
            {payments.map(({ id, paymentType, amountCents }, index) => (
              <p key={id ?? index} className={style.payment}>
                <span>{paymentType?.name ? paidWithName(paymentType.name, t) : t('payment_label')}</span>
                <Money cents={amountCents ?? 0} />
              </p>
            ))}
          </section>
        )}
        <p className={style.total}>
          <span>{t('total')}</span>
          <Money cents={order.totalCents ?? 0} />
        </p>
      </div>
    </Dialog>
  );
}

function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Fragment>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </Fragment>
  );
}

/** What the forward button says: the customer is what "ready" is about here, not the kitchen. */
function forwardLabelKey(status: string, { fulfillmentType }: OrderRecord): string {
  if (status === 'READY') return fulfillmentType === 'DELIVERY' ? 'order_delivering' : 'order_pickup_ready';
  return STATUS_ACTION_LABEL_KEYS[status] ?? status;
}

function Actions({ order, visit, toCheckout }: Props) {
  const t = useLanguageStore((state) => state.t);
  const isClosed = CLOSED.includes(order.status ?? '');
  const next = nextStatus(order.status ?? '');
  const payable = readPayable(order);
  const dueCents = payable ? dueCentsFor(payable.payableCents) : (order.totalCents ?? 0);
  const load = () =>
    oneAtATime(order.id, () =>
      loadShownOrder(order, { isAwaited: () => visit.shows(order.id), toCheckout }, () => visit.select(null)),
    );
  return (
    <footer className={style.actions}>
      {!isClosed && !isOrderPaid(order) && (
        <WorkButton kind="primary" main wide work={load}>
          {`${t('load_to_register')} — ${formatChf(dueCents)}`}
        </WorkButton>
      )}
      <div className={style.row}>
        {!isClosed && next && (
          <span className={style.forward}>
            {/* Another step is another button: the second half of a double tap belongs to the first. */}
            <WorkButton key={next} work={() => advanceOrder(order, visit)}>
              {t(forwardLabelKey(next, order))}
            </WorkButton>
          </span>
        )}
        <WorkButton work={() => printOrderReceipt(order, visit)}>{t('print_receipt')}</WorkButton>
        {!isClosed && (
          <WorkButton kind="remove" work={() => cancelOrder(order, visit)}>
            {t(voidLabelKey(order))}
          </WorkButton>
        )}
      </div>
    </footer>
  );
}
