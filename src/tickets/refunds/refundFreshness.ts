import { isRecord } from '../../platform/outsideData.ts';
import type { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { hasCustomerCardTopup } from './refundGuards.ts';
import { cardRefundPlan, type MoneyLeg, refundCentsOf } from './refundLegs.ts';

export type RefundFreshness =
  /** The receipt as the service has it now. */
  | { ok: true; fresh: OrderRecord }
  | { ok: false; reason: 'offline' | 'changed' | 'topup' }
  | { ok: false; reason: 'mixed'; legs: MoneyLeg[] };

export const REFUND_CHECK_TIMEOUT_MS = 5000;

interface Options {
  timeoutMs?: number;
  topupLabels?: readonly string[];
  /** Several payments are no obstacle. */
  allowMixed?: boolean;
}

/** Whether the receipt is still as this register knows it. Never fails. */
export async function checkCardRefundFresh(
  get: typeof api.get,
  order: OrderRecord,
  { timeoutMs = REFUND_CHECK_TIMEOUT_MS, topupLabels = [], allowMixed = false }: Options = {},
): Promise<RefundFreshness> {
  const answer = await get<OrderRecord>(`/pos/orders/${order.id}`, { timeout: timeoutMs }).catch(() => null);
  const fresh = answer?.data;
  if (!isRecord(fresh) || (fresh.id && fresh.id !== order.id)) return { ok: false, reason: 'offline' };
  const isOver = ['REFUNDED', 'CANCELLED'].includes(fresh.status?.toUpperCase() ?? '');
  const changed = (fresh.items ?? []).some((line) => {
    const known = order.items?.find(({ id }) => id === line.id);
    return !known || refundCentsOf(line.refundedQuantity) > refundCentsOf(known.refundedQuantity);
  });
  if (isOver || changed) return { ok: false, reason: 'changed' };
  if (hasCustomerCardTopup(fresh, topupLabels)) return { ok: false, reason: 'topup' };
  const plan = Array.isArray(fresh.payments) && !allowMixed ? cardRefundPlan(fresh) : null;
  return plan?.kind === 'mixed' ? { ok: false, reason: 'mixed', legs: plan.legs } : { ok: true, fresh };
}
