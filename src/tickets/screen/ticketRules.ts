import { wholeCents } from '../../money.ts';
import { type OrderRecord, statusLabelKey } from '../../service/orders/orderRecord.ts';

/** Whether the list shows a ticket or receipt as paid: by what the service says, else by the money that came in. */
export function isPaidInList(order: OrderRecord): boolean {
  const { paymentStatus, paymentState, paymentIntentId, ticketStatus, payments } = order;
  if (paymentStatus) return paymentStatus === 'BEZAHLT';
  const totalCents = wholeCents(order.totalCents);
  const paidCents = (payments ?? []).reduce((total, { amountCents }) => total + wholeCents(amountCents), 0);
  return (
    paymentState === 'CAPTURED' ||
    !!paymentIntentId ||
    ticketStatus === 'PAID' ||
    (totalCents > 0 && paidCents >= totalCents)
  );
}

export const isCancelled = ({ status }: OrderRecord): boolean => status === 'CANCELLED' || status === 'CANCELED';

/** The courses that the kitchen waits for a word to prepare: the first one it begins by itself. */
export const ticketCourses = ({ items }: OrderRecord): number[] =>
  [...new Set((items ?? []).map(({ course }) => wholeCents(course)))]
    .filter((course) => course >= 2)
    .sort((one, other) => one - other);

/** A saved ticket whose courses can be called for. */
export const hasCourses = (order: OrderRecord): boolean =>
  order.ticketStatus === 'SAVED' && !!order.ticketNumber && ticketCourses(order).length > 0;

interface StatusChip {
  /** Key of its text; absent for a status that this register does not know. */
  key?: string | undefined;
  tone: 'danger' | 'warning' | 'success' | 'neutral';
}

const CHIPS: Readonly<Record<string, StatusChip>> = {
  CANCELLED: { key: 'tab_storno', tone: 'danger' },
  CANCELED: { key: 'tab_storno', tone: 'danger' },
  REFUNDED: { key: 'tab_return', tone: 'warning' },
  PARTIALLY_REFUNDED: { key: 'status_partial_refund', tone: 'warning' },
  COMPLETED: { key: 'tab_done', tone: 'success' },
};

export function statusChip({ status }: OrderRecord): StatusChip {
  const word = status?.toUpperCase() ?? '';
  return (Object.hasOwn(CHIPS, word) && CHIPS[word]) || { key: statusLabelKey(word), tone: 'neutral' };
}
