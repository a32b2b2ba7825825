import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { dueOf, isFromEarlierRun, noteDue, settleDue, takeOffDue } from './dueLines.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { printForKitchen } from './kitchenBonRun.ts';
import type { InRun, KitchenRun } from './kitchenRun.ts';
import { getPrintedSnapshot, markSubsetPrinted } from './printedLines.ts';
import { linesWithin, unprintedAgainst } from './printedUnits.ts';

/*
 * A guest pays dishes apart whose bon has not come out yet, since a printer is off. Their ticket lists them no longer then: so
 * what is due of them goes on with the guest's own sale.
 */

const keyOf = (saleKey: string): string => `owed:${saleKey}`;

/** Notes what is due of these lines for the sale that is about to pay them, too. */
export async function noteOwedPart(ticketId: string, saleKey: string, paid: readonly OrderLine[]): Promise<void> {
  const due = (await dueOf(ticketId)).flatMap(({ lines }) => lines);
  const lines = linesWithin(aggregate(paid), due);
  if (lines.length) await noteDue(saleKey, { key: keyOf(saleKey), by: 'print', lines, isCounted: true });
}

/** The part was never paid: all is due of its ticket alone. */
export const forgetOwedPart = (saleKey: string): Promise<boolean> => settleDue(saleKey, keyOf(saleKey));

/** Takes what is due of a paid part off the notes of its ticket, unless that has brought it out meanwhile. */
async function takeOwed(ticket: KitchenRun, owed: readonly OrderLine[]) {
  let left = owed;
  const lines: OrderLine[] = [];
  const uncounted: OrderLine[] = [];
  const changes: (() => Promise<unknown>)[] = [];
  let isCopy = false;
  for (const note of await dueOf(ticket)) {
    const gone = linesWithin(aggregate(left), note.lines);
    if (!gone.length) continue;
    left = unprintedAgainst(aggregate(gone), left);
    lines.push(...gone);
    if (!note.isCounted && !note.countedOn?.includes(ticket)) uncounted.push(...gone);
    isCopy ||= isFromEarlierRun(ticket, note);
    changes.push(() => takeOffDue(ticket, note.key, gone));
  }
  // The part takes its printed units off the ticket's record: these have to be there.
  if (uncounted.length && (await getPrintedSnapshot(ticket)))
    changes.push(() => markSubsetPrinted(ticket, uncounted, null));
  await Promise.all(changes.map((change) => change()));
  return { lines, isCopy };
}

/** Prints what is still due of a part, for the guest who has paid it. */
export async function printOwedPart(
  order: InRun<KitchenOrder>,
  ticket: KitchenRun,
  { saleKey, businessName }: { saleKey: string; businessName: string },
): Promise<void> {
  const dueKey = keyOf(saleKey);
  const owed = (await dueOf(order.run)).find(({ key }) => key === dueKey)?.lines;
  if (!owed) return;
  const { lines, isCopy } = await takeOwed(ticket, owed);
  if (lines.length)
    await printForKitchen({ order: { ...order, items: lines, reprintBon: isCopy }, businessName, dueKey });
  else await settleDue(order.run, dueKey);
}
