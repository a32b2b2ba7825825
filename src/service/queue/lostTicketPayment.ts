import { wholeCents } from '../../money.ts';
import { fieldsOf, isRecord, recordsOf, textOf } from '../../platform/outsideData.ts';
import { type ApiAnswer, errorCodeOf, statusOf } from '../apiFailure.ts';
import type { OfflineQueueEntry } from './offlineQueueEntry.ts';
import { classifyReplayError } from './replayRules.ts';

/** The first send may have been booked this long before its write was queued. */
export const FIRST_ATTEMPT_WINDOW_MS = 15000;
/** The clocks of register and service may differ by this much. */
export const CLOCK_SKEW_MS = 120000;

type PaidEntry = Pick<OfflineQueueEntry, 'data' | 'createdAt' | 'queuedBy'>;

/** The ticket that an entry pays, as it stands in the path; null for any other write. */
export const ticketPayNumberOf = ({ method, url }: Pick<OfflineQueueEntry, 'method' | 'url'>): string | null =>
  (method.toUpperCase() === 'POST' && /^\/pos\/tickets\/([^/?]+)\/pay(\?.*)?$/.exec(url)?.[1]) || null;

export const isTicketNotFound = (error: unknown): boolean =>
  statusOf(error) === 404 && errorCodeOf(error) === 'ticket_not_found';

/** Whether the paid ticket holds every payment of the entry, each as one of its own, booked about when it was queued. */
export function provesReplayBooked(entry: PaidEntry, ticket: unknown): { booked: boolean; reason: string } {
  const refuted = (reason: string) => ({ booked: false, reason });
  if (!isRecord(ticket)) return refuted('no_order');
  const { ticketStatus, status, payments } = ticket;
  if (ticketStatus !== 'PAID' && status !== 'COMPLETED')
    return refuted(`not_paid:${textOf(ticketStatus) || textOf(status) || '?'}`);

  const { payments: sent, couponCode } = fieldsOf(entry.data);
  const lines = recordsOf(sent).filter(
    ({ amountCents, tipCents }) => wholeCents(amountCents) > 0 || wholeCents(tipCents) > 0,
  );
  // A voucher has paid for all of it.
  if (lines.length === 0 && textOf(couponCode) && textOf(ticket.couponCode) === textOf(couponCode))
    return { booked: true, reason: 'voucher' };
  if (lines.length === 0) return refuted('no_lines');
  if (wholeCents(entry.createdAt) === 0) return refuted('no_created_at');

  const earliest = entry.createdAt - FIRST_ATTEMPT_WINDOW_MS - CLOCK_SKEW_MS;
  const latest = entry.createdAt + CLOCK_SKEW_MS;
  const queuedBy = textOf(entry.queuedBy);
  const open = recordsOf(payments).filter(({ _virtual }) => _virtual !== true);
  for (const line of lines) {
    const found = open.findIndex((payment) => {
      const cashier = textOf(payment.cashierUserId);
      const createdAt = Date.parse(textOf(payment.createdAt));
      return (
        textOf(payment.paymentTypeId) === textOf(line.paymentTypeId) &&
        wholeCents(payment.amountCents) === wholeCents(line.amountCents) &&
        wholeCents(payment.tipCents) === wholeCents(line.tipCents) &&
        (textOf(line.terminalRef) === '' || textOf(payment.terminalRef) === textOf(line.terminalRef)) &&
        (queuedBy === '' || cashier === '' || cashier === queuedBy) &&
        createdAt >= earliest &&
        createdAt <= latest
      );
    });
    if (found < 0) return refuted('line_missing');
    open.splice(found, 1);
  }
  return { booked: true, reason: 'matched' };
}

/** The sends that may have been booked, each at its time and perhaps with somebody else signed in. */
const unclearSends = ({ data, createdAt, queuedBy, unsent, resends = [] }: OfflineQueueEntry): PaidEntry[] => [
  ...(unsent ? [] : [{ data, createdAt, queuedBy }]),
  ...resends.map(({ at, by }) => ({ data, createdAt: at, queuedBy: by })),
];

function wasBookedAtSomeSend(sends: PaidEntry[], ticket: unknown): { booked: boolean; reason: string } {
  const verdicts = sends.map((send) => provesReplayBooked(send, ticket));
  return verdicts.find(({ booked }) => booked) ?? verdicts[0] ?? { booked: false, reason: 'never_sent' };
}

export interface TicketCheckOperations {
  send: (entry: OfflineQueueEntry) => Promise<ApiAnswer>;
  get: (path: string) => Promise<ApiAnswer>;
  log: (message: string, details: Record<string, unknown>) => void;
}

/**
 * Sends an entry. A ticket payment that was booked while its answer got lost meets a ticket that is no longer open: when
 * the ticket holds the payment, this refusal is turned into the success that it was. Only the sends before this one can
 * have been booked. Without any, somebody else closed the ticket, perhaps with a payment that looks just the same.
 */
export async function sendWithTicketPayCheck(
  entry: OfflineQueueEntry,
  { send, get, log }: TicketCheckOperations,
): Promise<ApiAnswer> {
  try {
    return await send(entry);
  } catch (refusal) {
    const ticket = ticketPayNumberOf(entry);
    const sends = unclearSends(entry);
    if (ticket === null || !isTicketNotFound(refusal) || !sends.length) throw refusal;
    const answer = await get(`/pos/tickets/${ticket}`).catch((error) => {
      // Nothing is known yet: the payment is tried again later.
      if (classifyReplayError(entry, error) === 'retry') throw error;
      const status = statusOf(error);
      log('Bon-Zahlung: Nachlesen abgelehnt — bleibt «nicht gesendet»', { ticket, key: entry.id, status });
      throw refusal;
    });
    const { booked, reason } = wasBookedAtSomeSend(sends, answer.data);
    if (!booked) {
      log('Bon-Zahlung NICHT am Bon gefunden — bleibt «nicht gesendet»', { ticket, key: entry.id, reason });
      throw refusal;
    }
    const order = fieldsOf(answer.data);
    log('Bon-Zahlung war schon gebucht (Antwort ging verloren) — als gesendet erledigt', {
      ticket,
      key: entry.id,
      orderId: order.id,
    });
    return { ...answer, status: 200, statusText: 'already_booked', data: { ...order, _alreadyBooked: true } };
  }
}
