import { messageOf } from '../../platform/errorMessage.ts';
import { mergeFreshOrder, type OrderScalars } from '../../service/orders/orderMerge.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';

interface Steps {
  fetchFull: () => Promise<OrderRecord | null>;
  log: (message: string, details: unknown) => void;
}

/**
 * The order as it is to be printed after an action: as the service has it now, or else with what the action's answer said.
 * Never fails.
 */
export async function loadFreshOrderForPrint(
  order: OrderRecord,
  scalars: OrderScalars | null,
  { fetchFull, log }: Steps,
): Promise<OrderRecord> {
  try {
    const fresh = await fetchFull();
    if (fresh?.id !== order.id)
      log('Nachladen lieferte keine Bestellung — Bon mit dem vorhandenen Stand', fresh?.id ?? null);
    return mergeFreshOrder(order, scalars, fresh);
  } catch (error) {
    log('Nachladen gescheitert — Bon mit dem vorhandenen Stand', messageOf(error));
    return mergeFreshOrder(order, scalars, null);
  }
}
