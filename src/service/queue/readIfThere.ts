import { fieldsOf } from '../../platform/outsideData.ts';
import { type ApiAnswer, noAnswer, statusOf } from '../apiFailure.ts';
import type { OrderRecord } from '../orders/orderRecord.ts';

export type Get = (path: string) => Promise<ApiAnswer>;

export const orderPath = (id: unknown): string => `/pos/orders/${encodeURIComponent(String(id))}`;

/** The order or ticket at this path; null where the service says that there is none. Fails while nobody can say. */
export async function readIfThere(get: Get, path: string): Promise<ApiAnswer<OrderRecord> | null> {
  const answer = await get(path).catch((error) => {
    if (statusOf(error) === 404) return null;
    throw error;
  });
  if (!answer?.data) return null;
  if (!fieldsOf(answer.data).id) throw noAnswer();
  return answer as ApiAnswer<OrderRecord>;
}
