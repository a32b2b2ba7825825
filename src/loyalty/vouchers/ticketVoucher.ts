import { amountOf } from '../../money.ts';
import { fieldsOf, isRecord, textOf } from '../../platform/outsideData.ts';
import { ApiFailure, statusOf } from '../../service/apiFailure.ts';

/** Why a loaded ticket takes no voucher, by what the service says of it now: the key of a text, or null. */
export function loadedTicketVoucherBlockReason(order: unknown, ticketId: string | null): string | null {
  if (!isRecord(order) || !ticketId || textOf(order.id) !== ticketId) return 'voucher_ticket_check_failed';
  const { amountPaidCents, payments } = order;
  const isPartlyPaid = amountOf(amountPaidCents) > 0 || (Array.isArray(payments) && payments.length > 0);
  return isPartlyPaid ? 'voucher_ticket_partly_paid' : null;
}

/** The voucher with which a saved ticket is paid. */
export function ticketPayVoucherFields(code: string | null, discountCents: number): { couponCode?: string } {
  const couponCode = code?.trim();
  return couponCode && discountCents > 0 ? { couponCode } : {};
}

/** The service refused to pay a ticket because of its voucher. */
export const isTicketVoucherRejection = (error: unknown): error is ApiFailure & { response: { data: object } } =>
  error instanceof ApiFailure && statusOf(error) === 400 && fieldsOf(error.response?.data).voucherRejected === true;

/** The ticket was paid, but something is wrong with its voucher. */
export function ticketVoucherWarningOf(booked: unknown): string | null {
  const { code } = fieldsOf(fieldsOf(booked).voucherWarning);
  return typeof code === 'string' ? code : null;
}
