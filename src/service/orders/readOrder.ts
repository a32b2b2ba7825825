import { wholeNumberOf } from '../../money.ts';
import { type FieldKinds, fieldsOf, filledText, isRecord, partOf, withKinds } from '../../platform/outsideData.ts';
import type { OrderBusinessCustomer, OrderLine, OrderPayment, OrderPaymentType, OrderRecord } from './orderRecord.ts';

const ORDER: FieldKinds<OrderRecord> = {
  id: 'string',
  orderNumber: 'string',
  ticketNumber: 'string',
  fromSplitTicketId: 'string',
  referenceNumber: 'string',
  source: 'string',
  status: 'string',
  ticketStatus: 'string',
  paymentStatus: 'string',
  paymentState: 'string',
  paymentMethod: 'string',
  paymentIntentId: 'string',
  amountPaidCents: 'number',
  paidAt: 'string',
  fulfillmentType: 'string',
  tableNumber: 'string',
  customerName: 'string',
  customerPhone: 'string',
  customerEmail: 'string',
  deliveryAddress: 'string',
  note: 'string',
  businessCustomerId: 'string',
  reservationId: 'string',
  staffName: 'string',
  deviceId: 'string',
  servedById: 'string',
  servedByName: 'string',
  priority: 'string',
  createdAt: 'string',
  updatedAt: 'string',
  scheduledFor: 'string',
  estimatedMinutes: 'number',
  estimatedReadyAt: 'string',
  cancelledAt: 'string',
  cancelledBy: 'string',
  ticketSavedAt: 'string',
  ticketPaidAt: 'string',
  totalCents: 'number',
  totalGrossCents: 'number',
  totalTaxCents: 'number',
  discountCents: 'number',
  couponCode: 'string',
  serviceFeeCents: 'number',
  deliveryFeeCents: 'number',
  tipCents: 'number',
  roundingCents: 'number',
  vPointsRedeemedCents: 'number',
  refundedCents: 'number',
};

const LINE: FieldKinds<OrderLine> = {
  id: 'string',
  productId: 'string',
  variantId: 'string',
  categoryId: 'string',
  productName: 'string',
  quantity: 'number',
  unitBasePriceCents: 'number',
  unitPriceCents: 'number',
  lineSubtotalCents: 'number',
  note: 'string',
  optionsText: 'string',
  course: 'number',
  serialNumber: 'string',
  measuredQty: 'number',
  unit: 'string',
  promotionId: 'string',
  promotionName: 'string',
  taxRateId: 'string',
  taxRatePercent: 'number',
  taxRateName: 'string',
  lineGrossCents: 'number',
  lineTaxCents: 'number',
  lineNetCents: 'number',
  refundedQuantity: 'number',
  overrideUnitCents: 'number',
};

const PAYMENT: FieldKinds<OrderPayment> = {
  id: 'string',
  amountCents: 'number',
  tipCents: 'number',
  givenCents: 'number',
  paymentTypeId: 'string',
  terminalProvider: 'string',
  terminalRef: 'string',
  reference: 'string',
  cardLast4: 'string',
  cashierUserId: 'string',
  createdAt: 'string',
};

const PAYMENT_TYPE: FieldKinds<OrderPaymentType> = { id: 'string', name: 'string', code: 'string' };

const COMPANY: FieldKinds<OrderBusinessCustomer> = {
  companyName: 'string',
  vatId: 'string',
  contactName: 'string',
  street: 'string',
  postalCode: 'string',
  city: 'string',
};

/** What a dish is called of which nobody tells the name: whoever cooks or pays it asks. */
const NAMELESS = '?';

/** Somebody has ordered it: there is one at least, and it is called something. */
function readLine(line: OrderLine): OrderLine {
  const read = withKinds(line, LINE);
  if (read.productName && typeof read.quantity === 'number') return read;
  return {
    ...read,
    productName: read.productName || filledText(fieldsOf(line).name) || NAMELESS,
    quantity: read.quantity ?? 1,
  };
}

function readPayment(payment: OrderPayment): OrderPayment {
  const read = withKinds(payment, PAYMENT);
  const paymentType = partOf(read.paymentType, PAYMENT_TYPE);
  return paymentType === read.paymentType ? read : { ...read, paymentType };
}

const recordsIn = <Item extends object>(list: Item[] | null): Item[] | null =>
  Array.isArray(list) ? (list.filter(isRecord) as Item[]) : null;

const isCourse = (course: unknown): boolean => typeof course === 'number';

function coursesIn(list: number[] | null): number[] | null {
  if (!Array.isArray(list)) return null;
  return list.every(isCourse) ? list : list.flatMap((course) => wholeNumberOf(course) ?? []);
}

/**
 * An order as the service sends it, also in part; nothing for one without an id. What cannot be read in it counts as absent,
 * and no dish or payment is lost for it: whatever shows or reckons with an order can rely on that.
 */
export function readOrder(value: OrderRecord | null | undefined): OrderRecord | undefined {
  if (!isRecord(value) || typeof value.id !== 'string') return undefined;
  const order = withKinds(value as OrderRecord, ORDER);
  const { items, payments, firedCourses, heldCourses, businessCustomer } = order;
  return {
    ...order,
    ...(items !== undefined && { items: recordsIn(items)?.map(readLine) ?? null }),
    ...(payments !== undefined && { payments: recordsIn(payments)?.map(readPayment) ?? null }),
    ...(firedCourses !== undefined && { firedCourses: coursesIn(firedCourses) }),
    ...(heldCourses !== undefined && { heldCourses: coursesIn(heldCourses) }),
    ...(businessCustomer && { businessCustomer: partOf(businessCustomer, COMPANY) ?? null }),
  };
}

/** None for an answer that is no list. */
export const readOrders = (list: unknown): OrderRecord[] =>
  Array.isArray(list) ? list.flatMap((order) => readOrder(order) ?? []) : [];
