import type { OrderRecord } from './orderRecord.ts';

const timeOf = (at: string | null | undefined): number => Date.parse(at ?? '') || 0;

/** When an order of the register was sold; 0 for one that is not, such as a parked ticket. */
export function soldAt({ createdAt, paidAt, ticketPaidAt, ticketStatus, status }: OrderRecord): number {
  // Without a time it only stands for a sale that the service does not have yet.
  if (!createdAt || ticketStatus === 'SAVED' || status === 'CANCELLED' || status === 'CANCELED') return 0;
  return Math.max(timeOf(createdAt), timeOf(paidAt), timeOf(ticketPaidAt));
}
