import { wholeCents } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import type { OrderLine, OrderRecord } from './orderRecord.ts';

/** What a save says of the ticket as it was before, so that the service can tell apart what others have done since. */
export interface TicketBase {
  baseTicketSavedAt: string | null;
  baseItems: TicketBaseLine[];
}

interface TicketBaseLine {
  productId: string | null;
  productName: string;
  quantity: number;
}

export function savedAtOf({ ticketSavedAt }: Pick<OrderRecord, 'ticketSavedAt'>): string | null {
  const time = new Date(textOf(ticketSavedAt) || Number.NaN);
  return Number.isNaN(time.getTime()) ? null : time.toISOString();
}

const baseLines = (items: readonly OrderLine[] | null | undefined): TicketBaseLine[] =>
  (items ?? [])
    .map(({ productId, productName, quantity }) => ({
      productId: textOf(productId) || null,
      productName: textOf(productName),
      quantity: wholeCents(quantity),
    }))
    .filter(({ quantity }) => quantity > 0);

export const ticketBaseOf = (ticket: Pick<OrderRecord, 'ticketSavedAt' | 'items'>): TicketBase => ({
  baseTicketSavedAt: savedAtOf(ticket),
  baseItems: baseLines(ticket.items),
});
