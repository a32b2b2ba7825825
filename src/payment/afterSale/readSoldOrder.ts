import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { api } from '../../service/api.ts';
import { namedByKey, type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { ORDER_FRESH_TIMEOUT_MS } from '../../service/orders/ordersStore.ts';
import { readOrder } from '../../service/orders/readOrder.ts';
import { isWaiting } from '../../service/queue/offlineQueueStore.ts';
import type { SoldOrder } from '../saleSuccess.ts';

async function readOrBooked(orderId: string, { order, queuedAs }: SoldOrder): Promise<OrderRecord> {
  // The service may know the order already, but not its payment.
  if (queuedAs && isWaiting(queuedAs)) return order;
  try {
    const { data } = await api.get<OrderRecord | null>(`/pos/orders/${encodeURIComponent(orderId)}`, {
      params: { lang: useLanguageStore.getState().language },
      timeout: ORDER_FRESH_TIMEOUT_MS,
      onlyChecks: true,
    });
    const sold = readOrder(data);
    if (sold) return sold;
  } catch (error) {
    console.warn('[POS] Bon aus der Buchung gedruckt:', messageOf(error));
  }
  return order;
}

/** The order as the service has it; while it cannot be asked, as this register knows it. */
export async function readSoldOrder(orderId: string, sold: SoldOrder): Promise<OrderRecord> {
  const order = await readOrBooked(orderId, sold);
  return sold.queuedAs && !orderDisplayNumber(sold.order) ? namedByKey(order, sold.queuedAs) : order;
}
