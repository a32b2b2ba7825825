import { amountOf } from '../../money.ts';
import { isRecord, withTexts } from '../../platform/outsideData.ts';
import type { OrderLine, OrderPayment, OrderRecord } from './orderRecord.ts';

/** What staff read of an order. */
const TEXTS = [
  'orderNumber',
  'ticketNumber',
  'referenceNumber',
  'source',
  'status',
  'ticketStatus',
  'paymentStatus',
  'paymentState',
  'paymentMethod',
  'fulfillmentType',
  'tableNumber',
  'customerName',
  'customerPhone',
  'customerEmail',
  'deliveryAddress',
  'note',
  'staffName',
  'createdAt',
  'updatedAt',
  'ticketSavedAt',
  'ticketPaidAt',
  'scheduledFor',
  'cancelledBy',
];
const LINE_TEXTS = [
  'productId',
  'productName',
  'optionsText',
  'note',
  'serialNumber',
  'promotionName',
  'taxRateName',
  'unit',
];

/** A number that came as text would be written behind another one instead of added to it. */
function readLine(line: OrderLine): OrderLine {
  const read = withTexts(line, LINE_TEXTS);
  const { quantity } = read;
  return typeof (quantity ?? 0) === 'number' ? read : { ...read, quantity: amountOf(quantity) };
}

function readPayment(payment: OrderPayment): OrderPayment {
  const { paymentType } = payment;
  const read = isRecord(paymentType) ? withTexts(paymentType, ['name', 'code']) : paymentType;
  return read === paymentType ? payment : { ...payment, paymentType: read };
}

const listOrNull = <Item>(list: Item[] | null): Item[] | null => (Array.isArray(list) ? list : null);

const recordsIn = <Item extends object>(list: Item[] | null): Item[] | null =>
  listOrNull(list)?.filter((item) => item && typeof item === 'object') ?? null;

/** An order as the service sends it, also in part; nothing for one without an id. What is broken in it is left out. */
export function readOrder(value: OrderRecord | null | undefined): OrderRecord | undefined {
  if (!isRecord(value) || typeof value.id !== 'string') return undefined;
  const order = withTexts(value as OrderRecord, TEXTS);
  const { items, payments, firedCourses, heldCourses } = order;
  return {
    ...order,
    ...(items !== undefined && { items: recordsIn(items)?.map(readLine) ?? null }),
    ...(payments !== undefined && { payments: recordsIn(payments)?.map(readPayment) ?? null }),
    ...(firedCourses !== undefined && { firedCourses: listOrNull(firedCourses) }),
    ...(heldCourses !== undefined && { heldCourses: listOrNull(heldCourses) }),
  };
}

/** None for an answer that is no list. */
export const readOrders = (list: unknown): OrderRecord[] =>
  Array.isArray(list) ? list.flatMap((order) => readOrder(order) ?? []) : [];
