import { aggregate, goodsOfKey, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { isCoursePrintEffective } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { dueOf } from './dueLines.ts';
import type { LoadedTicket } from './loadedTicket.ts';
import { printedKeys } from './printedLines.ts';
import { unprintedAgainst } from './printedUnits.ts';

/** What the kitchen had got of a ticket when it was loaded, whoever has printed it, as far as its lines have ids. */
async function knownOf(orderId: string, before: LoadedTicket | undefined, ownKey: string) {
  const { items, heldCourses } = before ?? {};
  if (!items?.length) return {};
  const due = (await dueOf(orderId)).filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  const isByCourse = isCoursePrintEffective(items);
  const waiting = isByCourse ? (heldCourses ?? heldItems(items, [], items).map(courseOf)) : [];
  const got = unprintedAgainst(aggregate(due), items).filter((line) => !waiting.includes(courseOf(line)));
  return Object.fromEntries(got.flatMap((line) => (line.id ? [[line.id, lineKey(line)]] : [])));
}

/**
 * The dishes of an order that the kitchen has already, and that guests want otherwise now: with another note, in another
 * course. They are no further ones.
 */
export async function changedLines(
  { id: orderId, items }: OrderRecord,
  { before, dueKey }: { before?: LoadedTicket | undefined; dueKey: string },
): Promise<OrderLine[]> {
  const known: Record<string, string> = {
    ...(await knownOf(orderId, before, dueKey)),
    ...(await printedKeys(orderId)),
  };
  return (items ?? []).filter((line) => {
    const earlier = known[line.id ?? ''];
    return !!earlier && earlier !== lineKey(line) && goodsOfKey(earlier) === goodsOfKey(lineKey(line));
  });
}
