import { messageOf } from '../../platform/errorMessage.ts';
import { storedTable } from '../../platform/storedValues.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readPayable, storedLineGrossCents } from '../../service/orders/payable.ts';
import type { CartDiscount } from '../lines/cartLine.ts';
import { type CartContent, type CartState, cartHolds } from '../store/cartState.ts';

/*
 * The cart discount that a parked ticket keeps. A voucher on a ticket is stored as such a discount before the payment;
 * when the payment then falls through, the voucher is not booked and the discount must not come back for nothing.
 */

const isWhole = (value: unknown): value is number => Number.isSafeInteger(value);

const MOST_VOUCHER_MARKS = 50;

/**
 * What a voucher takes off each ticket that was saved with it or left the cart with it, by ticket id, newest last. On disk:
 * the register may end between the save of the ticket and its payment.
 */
const voucherMarks = storedTable('ticket_voucher_marks_v1', (cents) => (isWhole(cents) ? cents : undefined));

/** Whoever loads a ticket has to know what an earlier run has left. */
export const readVoucherMarks = (): Promise<unknown> =>
  voucherMarks.read().catch((error) => console.warn('[Gutschein] Merker nicht lesbar:', messageOf(error)));

/** The discount stored with a ticket, when the ticket's amounts prove it to the Rappen; else 0. */
export function storedTicketDiscountCents(ticket: OrderRecord | null | undefined): number {
  if (!ticket?.id || !ticket.ticketNumber || (ticket.ticketStatus ?? 'SAVED') !== 'SAVED') return 0;
  const { discountCents, totalCents, items } = ticket;
  const roundingCents = ticket.roundingCents ?? 0;
  if (!isWhole(discountCents) || discountCents <= 0 || !isWhole(totalCents) || !isWhole(roundingCents)) return 0;
  if (!items?.length || readPayable(ticket)?.unitPriceProjected) return 0;
  let linesCents = 0;
  for (const line of items) {
    const grossCents = storedLineGrossCents(line);
    if (grossCents === null) return 0;
    linesCents += grossCents;
  }
  return discountCents <= linesCents && totalCents - roundingCents + discountCents === linesCents ? discountCents : 0;
}

/** The cart discount that restores a ticket's. */
export const ticketDiscountOf = (cents: number): CartDiscount | null =>
  cents > 0 ? { type: 'FIXED', value: 0, amountCents: cents, fromTicket: true } : null;

/** What to restore when a ticket is loaded, and what is held back as a voucher. Uses up the ticket's voucher mark. */
export function ticketDiscountOnLoad(ticket: OrderRecord): { cents: number; voucherSuspectedCents: number } {
  const cents = storedTicketDiscountCents(ticket);
  const id = String(ticket.id ?? '');
  const mark = voucherMarks.current()[id];
  if (mark !== undefined) void voucherMarks.change(({ [id]: _used, ...others }) => others);
  return cents > 0 && mark === cents ? { cents: 0, voucherSuspectedCents: cents } : { cents, voucherSuspectedCents: 0 };
}

/** Remembers what a voucher takes off a ticket. Answers once that is on disk, or cannot be. */
export const markTicketVoucher = (ticketId: string, discountCents: number): Promise<boolean> =>
  voucherMarks.change(({ [ticketId]: _former, ...others }) =>
    Object.fromEntries([...Object.entries(others), [ticketId, discountCents]].slice(-MOST_VOUCHER_MARKS)),
  );

/** Remembers the discount of a numbered ticket that leaves the cart with a voucher. */
export function noteVoucherCartLeft(cart: CartContent & Pick<CartState, 'voucherCode'>, discountCents: number): void {
  if (cart.voucherCode && cartHolds(cart, 'ticket') && discountCents > 0)
    void markTicketVoucher(cart.loadedTicketId, discountCents);
}

export const resetVoucherMarks = (): void => void voucherMarks.change(() => ({}));
