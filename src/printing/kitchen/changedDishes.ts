import { aggregate, goodsOfKey, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { isCoursePrintEffective } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { dueOf } from './dueLines.ts';
import type { LoadedTicket } from './loadedTicket.ts';
import { printedById } from './printedLines.ts';
import { type Lines, unprintedAgainst } from './printedUnits.ts';

type Dishes = Record<string, number>;

const goodsOf = (line: OrderLine): string => goodsOfKey(lineKey(line));

/** What staff had before them, as far as the kitchen had got it. */
async function gotOf(orderId: string, { items, heldCourses }: LoadedTicket, ownKey: string): Promise<OrderLine[]> {
  const due = (await dueOf(orderId)).filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  const isByCourse = isCoursePrintEffective(items);
  const waiting = isByCourse ? (heldCourses ?? heldItems(items, [], items).map(courseOf)) : [];
  return unprintedAgainst(aggregate(due), items).filter((line) => !waiting.includes(courseOf(line)));
}

/** By goods, the dishes that somebody here wants otherwise now; whatever others have made of the ticket. */
async function changedHere(orderId: string, before: LoadedTicket, saved: Lines, ownKey: string): Promise<Dishes> {
  const gone = aggregate(unprintedAgainst(aggregate(saved), await gotOf(orderId, before, ownKey)), goodsOf);
  const come = aggregate(unprintedAgainst(aggregate(before.items), saved), goodsOf);
  return Object.fromEntries(Object.entries(come).map(([goods, qty]) => [goods, Math.min(qty, gone[goods] ?? 0)]));
}

/** The same for whoever has changed them, by what this register has printed of each line. */
async function changedByLine(orderId: string, items: Lines): Promise<Dishes> {
  const known = await printedById(orderId);
  const wanted = aggregate(items);
  const left: Dishes = {};
  for (const { key, qty } of Object.values(known)) left[key] = (left[key] ?? 0) + qty;
  for (const [key, qty] of Object.entries(left)) left[key] = qty - (wanted[key] ?? 0);
  const changed = (items ?? []).flatMap((line) => {
    const { key = '' } = known[line.id ?? ''] ?? {};
    if (!key || key === lineKey(line) || goodsOfKey(key) !== goodsOf(line)) return [];
    if (!wanted[key]) return line;
    const quantity = Math.min(left[key] ?? 0, line.quantity || 1);
    left[key] = (left[key] ?? 0) - quantity;
    return quantity > 0 ? { ...line, quantity } : [];
  });
  return aggregate(changed, goodsOf);
}

/**
 * By goods, the dishes of an order that the kitchen has already, and that guests want otherwise now: with another note, in
 * another course. They are no further ones, unless others want the dish as it was.
 */
export async function changedDishes(
  { id: orderId, items }: OrderRecord,
  { before, sent, dueKey }: { before?: LoadedTicket | undefined; sent?: Lines; dueKey: string },
): Promise<Dishes> {
  const here = before && (await changedHere(orderId, before, sent ?? items, dueKey));
  // Whoever changes a dish elsewhere prints that, unless this register does so for them.
  if (here && !(await getAutoPrintChannelEnabled('quindle'))) return here;
  const changed = await changedByLine(orderId, items);
  for (const [goods, qty] of Object.entries(here ?? {})) changed[goods] = Math.max(qty, changed[goods] ?? 0);
  return changed;
}

/** The lines as far as there are so many dishes of their goods. */
export function linesOfDishes(dishes: Dishes, lines: readonly OrderLine[]): OrderLine[] {
  const left = { ...dishes };
  return lines.flatMap((line) => {
    const goods = goodsOf(line);
    const quantity = Math.min(left[goods] ?? 0, line.quantity || 1);
    left[goods] = (left[goods] ?? 0) - quantity;
    return quantity > 0 ? { ...line, quantity } : [];
  });
}
