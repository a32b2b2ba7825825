import { aggregate, goodsOfKey, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { isCoursePrintEffective } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { dueOf } from './dueLines.ts';
import { type DishUnits, unitsOf } from './kitchenRecord.ts';
import type { LoadedTicket } from './loadedTicket.ts';
import { printedById } from './printedLines.ts';
import { unprintedAgainst } from './printedUnits.ts';

/** What the kitchen had got of a ticket when it was loaded, whoever has printed it, as far as its lines have ids. */
async function knownOf(orderId: string, before: LoadedTicket | undefined, ownKey: string) {
  const { items, heldCourses } = before ?? {};
  if (!items?.length) return {};
  const due = (await dueOf(orderId)).filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  const isByCourse = isCoursePrintEffective(items);
  const waiting = isByCourse ? (heldCourses ?? heldItems(items, [], items).map(courseOf)) : [];
  const got = unprintedAgainst(aggregate(due), items).filter((line) => !waiting.includes(courseOf(line)));
  return Object.fromEntries(unitsOf(got).flatMap((unit) => (unit.id ? [[unit.id, unit]] : [])));
}

/**
 * The dishes of an order that the kitchen has already, and that guests want otherwise now: with another note, in another
 * course. They are no further ones, unless others want the dish as it was.
 */
export async function changedLines(
  { id: orderId, items }: OrderRecord,
  {
    before,
    elsewhere,
    dueKey,
  }: { before?: LoadedTicket | undefined; elsewhere?: readonly OrderLine[] | undefined; dueKey: string },
): Promise<OrderLine[]> {
  const known: Record<string, DishUnits> = {
    ...(await knownOf(orderId, before, dueKey)),
    ...(await printedById(orderId)),
  };
  // What others have ordered since they have printed, unless this register does so for them: nobody here has changed that.
  const isOut = !!elsewhere?.length && !(await getAutoPrintChannelEnabled('quindle'));
  const had = aggregate(before?.items);
  const wanted = aggregate(items);
  const wantedHere = isOut ? aggregate(unprintedAgainst(aggregate(elsewhere), items)) : wanted;
  const left: Record<string, number> = {};
  for (const { key, qty } of Object.values(known)) left[key] = (left[key] ?? 0) + qty;
  for (const [key, qty] of Object.entries(left))
    left[key] = (isOut ? Math.min(qty, had[key] ?? 0) : qty) - (wantedHere[key] ?? 0);
  return (items ?? []).flatMap((line) => {
    const { key = '' } = known[line.id ?? ''] ?? {};
    if (!key || key === lineKey(line) || goodsOfKey(key) !== goodsOfKey(lineKey(line))) return [];
    if (!wanted[key]) return line;
    const quantity = Math.min(left[key] ?? 0, line.quantity || 1);
    left[key] = (left[key] ?? 0) - quantity;
    return quantity > 0 ? { ...line, quantity } : [];
  });
}
