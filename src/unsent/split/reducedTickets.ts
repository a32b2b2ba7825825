import { fieldsOf, textOf } from '../../platform/outsideData.ts';

/** The state of each ticket as the service last took a paid part off it. */
const reducedAt = new Map<string, number>();

const timeOf = (ticket: unknown): number => Date.parse(textOf(fieldsOf(ticket).ticketSavedAt));

export function noteReducedTicket(orderId: string, answer: unknown): void {
  const time = timeOf(answer);
  if (time) reducedAt.set(orderId, time);
}

/** Whether a ticket was read before a paid part came off it: its lines would charge that part again. */
export const isOlderThanReduction = (ticket: { id: string }): boolean =>
  timeOf(ticket) < (reducedAt.get(ticket.id) ?? 0);
