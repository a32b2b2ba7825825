import type { OrderRecord } from '../service/orders/orderRecord.ts';

/** Prints the kitchen bons of an incoming order, once. Never fails. Nothing is printed yet. */
export const maybeAutoPrintIncomingOrder = async (_order: OrderRecord): Promise<void> => {};

/** Prints what another device added to a parked ticket. Never fails. Nothing is printed yet. */
export const maybeAutoPrintRemoteTicketDelta = async (_orderId: string): Promise<void> => {};
