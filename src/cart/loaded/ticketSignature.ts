/*
 * Reduces a ticket to a text, so that two states of it can be compared by string equality. Lines
 * of the same goods are first added up under a common key, then written in sorted order beside the
 * discount and the amount paid.
 */
import { amountOf, wholeCents } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';

function lineKey({ productId, productName, optionsText, measuredQty }: OrderLine): string {
  // The prefix keeps a product without id from matching another whose id reads like its name. With
  // an id, the name does not count.
  const product = textOf(productId) ? `id:${textOf(productId)}` : `name:${textOf(productName)}`;
  return `${product}|${textOf(optionsText)}|${amountOf(measuredQty) > 0 ? amountOf(measuredQty) : ''}`;
}

const paymentCents = (amountCents: unknown): number => Math.max(0, wholeCents(amountCents));

function paidCents({ amountPaidCents, payments }: OrderRecord): number {
  const counted = (payments ?? []).filter((payment) => payment && payment._virtual !== true);
  const sumCents = counted.reduce((sum, { amountCents }) => sum + paymentCents(amountCents), 0);
  // The larger one, not the sum: 500 as amount paid and one payment of 500 give 500.
  return Math.max(paymentCents(amountPaidCents), sumCents);
}

/** A text that changes with the ticket's goods, amounts, discount and payments, but not with the order of its lines. */
export function ticketSignature(ticket: OrderRecord): string {
  const groups = new Map<string, { quantity: number; grossCents: number }>();
  for (const line of ticket.items ?? []) {
    if (!line) continue;
    const key = lineKey(line);
    const { quantity, grossCents } = groups.get(key) ?? { quantity: 0, grossCents: 0 };
    groups.set(key, {
      quantity: quantity + (wholeCents(line.quantity) || 1),
      grossCents: grossCents + lineGrossCents(line),
    });
  }
  // A Map keeps the order in which keys came in, so without the sort the order of the lines would
  // show.
  return JSON.stringify({
    lines: [...groups].map(([key, { quantity, grossCents }]) => `${key}=${quantity}@${grossCents}`).sort(),
    discount: wholeCents(ticket.discountCents),
    paid: paidCents(ticket),
  });
}
