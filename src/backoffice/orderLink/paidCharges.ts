import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import type { JobCharge } from './jobCharges.ts';

/** Where the service keeps no product of a line, its name has to do. */
const isCharged = (line: OrderLine, { productId, name }: JobCharge): boolean =>
  line.productId ? line.productId === productId : line.productName === name;

/**
 * Which of the charges noted for one job a sale has paid, and what they brought in: people change amounts in the cart.
 */
export function paidCharges(
  charges: readonly JobCharge[],
  lines: readonly OrderLine[],
): { paid: JobCharge[]; cents: number } {
  const left = charges.toSorted((one, other) => one.at - other.at);
  const paid = lines.flatMap((line) => {
    const at = left.findIndex((charge) => isCharged(line, charge));
    return at < 0 ? [] : left.splice(at, 1);
  });
  // Another register may have put a deposit for it on the same ticket. Each of the two credits both, which counts once.
  const names = paid.map(({ name }) => name);
  const brought = lines.filter(
    (line) => names.includes(line.productName ?? '') || paid.some((charge) => isCharged(line, charge)),
  );
  return { paid, cents: brought.reduce((total, line) => total + lineGrossCents(line), 0) };
}
