import { fieldsOf } from '../../platform/outsideData.ts';
import type { OrderRecord } from './orderRecord.ts';
import { readOrder } from './readOrder.ts';

type Scalar = null | string | number | boolean;

/** The plain fields of an order from an answer that may hold more than the order. */
export type OrderScalars = Readonly<Record<string, Scalar>>;

/** What accepting an order changes on it. */
export const ACCEPT_STATE_FIELDS = [
  'status',
  'paymentState',
  'amountPaidCents',
  'paidAt',
  'estimatedMinutes',
  'estimatedReadyAt',
  'updatedAt',
];

const isScalar = (value: unknown): value is Scalar =>
  value === null || ['string', 'number', 'boolean'].includes(typeof value);

const isRecordOf = (answer: unknown, id: string): answer is OrderRecord => id !== '' && fieldsOf(answer).id === id;

/** A list that an answer leaves out may come as null. */
const NEVER = ['id', 'items', 'payments', 'firedCourses', 'heldCourses'];

const scalarsIn = (fields: object): OrderScalars =>
  Object.fromEntries(Object.entries(fields).filter(([field, value]) => !NEVER.includes(field) && isScalar(value)));

/** Null when the answer is not about the order with this id. */
export function orderScalarsFromResponse(answer: unknown, id: string): OrderScalars | null {
  if (!isRecordOf(answer, id)) return null;
  return scalarsIn(readOrder(answer) ?? {});
}

/** Never its id, nor its lists. */
export const applyOrderScalars = (order: OrderRecord, scalars: OrderScalars | null): OrderRecord =>
  scalars ? { ...order, ...scalarsIn(scalars) } : order;

/** The order with what a fresh copy, or else the answer to the last action, knows newer. */
export function mergeFreshOrder(order: OrderRecord, scalars: OrderScalars | null, fresh: unknown): OrderRecord {
  const copy = isRecordOf(fresh, order.id) ? fresh : null;
  const newer = { ...scalars, ...orderScalarsFromResponse(copy, order.id) };
  const state = ACCEPT_STATE_FIELDS.filter((field) => field in newer).map((field) => [field, newer[field]]);
  return {
    ...order,
    ...Object.fromEntries(state),
    ...(Array.isArray(copy?.payments) && { payments: copy.payments }),
    ...(copy?.items?.length && { items: copy.items }),
  };
}
