import { useLanguageStore } from '../../i18n/languageStore.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrder } from '../../service/orders/readOrder.ts';

/** An order as the service has it, with its dishes named as they were saved or in the language of the screen. */
export async function loadKitchenOrder(orderId: string, inDisplayLanguage = false): Promise<OrderRecord | null> {
  const lang = inDisplayLanguage ? `?lang=${useLanguageStore.getState().language}` : '';
  const { data } = await api.get<OrderRecord | null>(`/pos/orders/${encodeURIComponent(orderId)}${lang}`);
  return readOrder(data) ?? null;
}
