import {
  clearPendingAppointmentCheckout,
  getPendingAppointmentCheckout,
  namesNumber,
} from '../../cart/appointmentLinks.ts';
import { textOf } from '../../platform/outsideData.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { soldAt } from '../../service/orders/soldAt.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import type { Appointment } from './appointmentMoney.ts';

/** A sale that seems to have paid an appointment, though the service has not linked the two. */
export interface LinkProposal {
  appointmentId: string;
  appointmentNumber: string;
  orderId: string;
  /** "#20417". */
  orderLabel: string;
}

const LONGEST_MS = 600_000;

const isCancelled = ({ status }: OrderRecord): boolean =>
  ['CANCELLED', 'CANCELED', 'REFUNDED'].includes(textOf(status).toUpperCase());

const holdsAppointment = ({ items }: OrderRecord, number: string): boolean =>
  !Array.isArray(items) || items.some(({ productName }) => namesNumber(productName, number));

/**
 * Looks for the sale of the last appointment that went into the cart. Undefined when there is nothing to look for any more,
 * null when it has not been booked yet.
 */
export function findSaleToLink(
  appointments: readonly Appointment[],
  orders: readonly OrderRecord[],
): LinkProposal | null | undefined {
  const pending = getPendingAppointmentCheckout();
  if (!pending) return null;
  const { id, number, ts } = pending;
  if (appointments.some((appointment) => appointment.id === id && appointment.orderId)) {
    clearPendingAppointmentCheckout(id);
    return undefined;
  }
  const sale = orders.find((order) => {
    const isRecent = soldAt(order) >= ts && serviceNow() - soldAt(order) < LONGEST_MS;
    return isRecent && !isCancelled(order) && holdsAppointment(order, number);
  });
  if (!sale) {
    if (serviceNow() - ts > LONGEST_MS) clearPendingAppointmentCheckout(id);
    return null;
  }
  const { referenceNumber, ticketNumber, orderNumber } = sale;
  return {
    appointmentId: id,
    appointmentNumber: number,
    orderId: sale.id,
    orderLabel: `#${referenceNumber || ticketNumber || orderNumber}`,
  };
}
