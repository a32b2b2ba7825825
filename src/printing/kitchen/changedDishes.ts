import { aggregate, goodsOfKey, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { isCoursePrintEffective } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { dueOf } from './dueLines.ts';
import type { LoadedTicket } from './loadedTicket.ts';
import { printedById } from './printedLines.ts';
import { type Lines, linesWithin, unprintedAgainst } from './printedUnits.ts';

type Dishes = Record<string, number>;

const goodsOf = (line: OrderLine): string => goodsOfKey(lineKey(line));

/** What staff had before them, as far as the kitchen had got it. */
async function gotOf(orderId: string, { items, heldCourses }: LoadedTicket, ownKey: string): Promise<OrderLine[]> {
  const due = (await dueOf(orderId)).filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  const isByCourse = isCoursePrintEffective(items);
  const waiting = isByCourse ? (heldCourses ?? heldItems(items, [], items).map(courseOf)) : [];
  return unprintedAgainst(aggregate(due), items).filter((line) => !waiting.includes(courseOf(line)));
}

/** The lines as far as there are so many dishes of their goods. */
function linesOfDishes(dishes: Dishes, lines: readonly OrderLine[]): OrderLine[] {
  const left = { ...dishes };
  return lines.flatMap((line) => {
    const goods = goodsOf(line);
    const quantity = Math.min(left[goods] ?? 0, line.quantity || 1);
    left[goods] = (left[goods] ?? 0) - quantity;
    return quantity > 0 ? { ...line, quantity } : [];
  });
}

/** The dishes that somebody here wants otherwise now; whatever others have made of the ticket. */
async function changedHere(orderId: string, before: LoadedTicket, saved: Lines, ownKey: string): Promise<OrderLine[]> {
  const gone = unprintedAgainst(aggregate(saved), await gotOf(orderId, before, ownKey));
  return linesOfDishes(aggregate(gone, goodsOf), unprintedAgainst(aggregate(before.items), saved));
}

/** The same for whoever has changed them, by what this register has printed of each line. */
async function changedByLine(orderId: string, items: Lines): Promise<OrderLine[]> {
  const known = await printedById(orderId);
  const wanted = aggregate(items);
  const left: Dishes = {};
  for (const { key, qty } of Object.values(known)) left[key] = (left[key] ?? 0) + qty;
  for (const [key, qty] of Object.entries(left)) left[key] = qty - (wanted[key] ?? 0);
  return (items ?? []).flatMap((line) => {
    const { key = '' } = known[line.id ?? ''] ?? {};
    if (!key || key === lineKey(line) || goodsOfKey(key) !== goodsOf(line)) return [];
    if (!wanted[key]) return line;
    const quantity = Math.min(left[key] ?? 0, line.quantity || 1);
    left[key] = (left[key] ?? 0) - quantity;
    return quantity > 0 ? { ...line, quantity } : [];
  });
}

/**
 * The dishes of an order that the kitchen has already, and that guests want otherwise now: with another note, in another
 * course. They are no further ones, unless others want the dish as it was.
 */
export async function changedDishes(
  { id: orderId, items }: OrderRecord,
  { before, sent, dueKey }: { before?: LoadedTicket | undefined; sent?: Lines; dueKey: string },
): Promise<OrderLine[]> {
  const here = before ? await changedHere(orderId, before, sent ?? items, dueKey) : [];
  // Whoever changes a dish elsewhere prints that, unless this register does so for them.
  if (before && !(await getAutoPrintChannelEnabled('quindle'))) return here;
  const changed = await changedByLine(orderId, items);
  const further = aggregate(here, goodsOf);
  for (const [goods, qty] of Object.entries(aggregate(changed, goodsOf))) further[goods] = (further[goods] ?? 0) - qty;
  return [...changed, ...linesOfDishes(further, here)];
}

/** What the kitchen lacks of changed dishes. Others may have changed them further: then they are known by their goods. */
export function lackingOfChanged(changed: readonly OrderLine[], lacking: readonly OrderLine[]): OrderLine[] {
  const asWanted = linesWithin(aggregate(changed), lacking);
  const others = unprintedAgainst(aggregate(asWanted), lacking);
  return linesOfDishes(aggregate(changed, goodsOf), [...asWanted, ...others]);
}
