import { wholeCents } from '../../money.ts';
import type { OrderLine } from './orderRecord.ts';

/** What a line of a ticket comes to. */
export function lineGrossCents(line: OrderLine | null | undefined): number {
  const grossCents = line?.lineGrossCents ?? null;
  return grossCents === null
    ? wholeCents(line?.lineSubtotalCents) + wholeCents(line?.lineTaxCents)
    : wholeCents(grossCents);
}
