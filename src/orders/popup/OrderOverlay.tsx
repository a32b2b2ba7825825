import { useEffect } from 'react';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { stopAlertSound } from '../alertSound.ts';
import { IncomingOrder } from './IncomingOrder.tsx';

/** Announces the orders of the online shop, one after the other, until each is accepted or rejected. */
export function OrderOverlay() {
  const order = useOrdersStore((state) => state.pendingOverlay);
  const id = order?.id;
  useEffect(() => (id ? stopAlertSound : undefined), [id]);
  return order && <IncomingOrder key={order.id} order={order} />;
}
