import { useEffect } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { OpensByItself } from '../../ui/OpensByItself.tsx';
import { stopAlertSound } from '../alertSound.ts';
import { IncomingOrder } from './IncomingOrder.tsx';

/** Staff find it in the list of orders. */
function leaveOut({ id, orderNumber }: OrderRecord): void {
  const { t } = useLanguageStore.getState();
  useOrdersStore.getState().dismissOverlay(id);
  showAlert(`${t('new_order_alert')} ${orderNumber ?? ''}`, t('error_boundary_message'));
}

/** Announces the orders of the online shop, one after the other, until each is accepted or rejected. */
export function OrderOverlay() {
  const order = useOrdersStore((state) => state.pendingOverlay);
  const id = order?.id;
  useEffect(() => (id ? stopAlertSound : undefined), [id]);
  return (
    order && (
      <OpensByItself key={order.id} onFailed={() => leaveOut(order)}>
        <IncomingOrder order={order} />
      </OpensByItself>
    )
  );
}
