import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { isChargedLine } from '../orderLink/chargedLine.ts';
import type { DepositNote } from './depositNotes.ts';

/**
 * Which of the deposits noted for one special order a sale has paid, and what they brought in: people change amounts in
 * the cart. A sale of which nobody knows the lines has paid them all.
 */
export function paidDeposits(
  notes: readonly DepositNote[],
  lines: readonly OrderLine[] | null,
): { paid: DepositNote[]; cents: number } {
  if (!lines) return { paid: [...notes], cents: notes.reduce((total, { amountCents }) => total + amountCents, 0) };
  const left = notes.toSorted((one, other) => one.at - other.at);
  const paid = lines.flatMap((line) => {
    const at = left.findIndex((note) => isChargedLine(line, note));
    return at < 0 ? [] : left.splice(at, 1);
  });
  // Another register may have put a deposit for it on the same ticket. Each of the two credits both, which counts once.
  const names = paid.map(({ name }) => name);
  const brought = lines.filter(
    (line) => names.includes(line.productName ?? '') || paid.some((note) => isChargedLine(line, note)),
  );
  return { paid, cents: brought.reduce((total, line) => total + lineGrossCents(line), 0) };
}
