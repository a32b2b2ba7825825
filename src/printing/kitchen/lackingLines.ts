import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { changedDishes, lackingOfChanged } from './changedDishes.ts';
import { isOpenParkedTicket } from './courseBons.ts';
import { businessName, isCoursePrintEffective, printKitchenOnPayment, printKitchenPerCourse } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { printDueCopies, printSome } from './dueCopies.ts';
import { offerDueLines } from './dueOffers.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { type KitchenPrint, printForKitchen } from './kitchenBonRun.ts';
import { recordOf } from './kitchenRecords.ts';
import type { InRun } from './kitchenRun.ts';
import { countLoadedAsPrinted, type LoadedTicket } from './loadedTicket.ts';
import {
  computeUnprintedItems,
  followOrder,
  getPrintedSnapshot,
  markItemsPrinted,
  markSubsetPrinted,
} from './printedLines.ts';
import { type Lines, unprintedAgainst } from './printedUnits.ts';

export interface KitchenNews extends Pick<KitchenPrint, 'dueKey' | 'report'> {
  /** Why the kitchen gets it now; "auto": it was ordered elsewhere. */
  by: 'park' | 'payment' | 'auto';
  /** When the order was read. */
  readAt: number;
  /** What the ticket held when it was loaded here; null for an order that has begun with this. */
  loaded?: LoadedTicket | null | undefined;
  /** The ticket as staff had it before them, where `loaded` also tells what others did meanwhile. */
  before?: LoadedTicket | undefined;
  /** The lines as they were saved here, whatever others have made of them since. */
  sent?: Lines;
  /** The courses of a parked ticket that were called; null when nobody knows. */
  fired?: readonly number[] | null;
}

/** Null where the kitchen gets one bon for all of it. */
async function printByCourse(
  order: InRun<KitchenOrder>,
  candidates: NonNullable<Lines>,
  { by, fired, dueKey, readAt }: KitchenNews,
) {
  if (by === 'payment') return printKitchenOnPayment({ order, restaurantName: businessName(), dueKey, readAt });
  if (!isCoursePrintEffective(order.items) || (by === 'auto' && !order.source?.startsWith('POS'))) return null;
  // Once a ticket is paid, nobody can call its courses any more.
  const mode = by === 'park' || isOpenParkedTicket(order) ? 'park' : 'pay';
  const called = fired === undefined && mode === 'park' ? 'auto' : (fired ?? null);
  const followUp = !!order.followUpBon;
  return printKitchenPerCourse({ order, mode, candidates, fired: called, followUp, dueKey, readAt });
}

/** What others have put on a ticket for which this register prints has a bon of its own, as far as nothing has to wait. */
function orderedElsewhere(items: Lines, lacking: Lines, { loaded, fired }: KitchenNews): OrderLine[] {
  if (!loaded) return [];
  const waiting = !isCoursePrintEffective(items) ? [] : fired ? heldItems(items, fired, items) : (items ?? []);
  const own = unprintedAgainst(aggregate(loaded.items), items);
  return unprintedAgainst(aggregate([...own, ...waiting]), lacking);
}

/**
 * Prints what the kitchen lacks of an order as it stands now, and notes that it has all of it. Answers whether there was
 * anything to print.
 */
export async function printLacking(order: InRun<KitchenOrder>, news: KitchenNews): Promise<boolean> {
  const { by, loaded, dueKey, readAt, report } = news;
  const { run } = order;
  const changes = await changedDishes(order, news);
  await followOrder(run, order, readAt);
  // A ticket may have been opened for guests who had ordered nothing yet.
  const followUpBon = loaded ? !!loaded.items?.length : (await getPrintedSnapshot(run)) !== null;
  if (loaded) await countLoadedAsPrinted(order, loaded, { ownKey: dueKey, readAt });
  // A bon that the last run of the register began may be out already.
  if (loaded !== null) await printDueCopies(order);
  // Somebody has to find where they are, or whether their sale has come to anything.
  if (recordOf(run).due.some((note) => note.by === 'left' || note.by === 'sale')) void offerDueLines(run);
  const lacking = await computeUnprintedItems(run, order.items);
  const changed = lackingOfChanged(changes, lacking);
  if (changed.length)
    await printForKitchen({
      order: { ...order, items: changed, changeBon: true },
      businessName: businessName(),
      dueKey: `${dueKey}:change`,
      record: (printed) => markSubsetPrinted(run, printed, order.items),
    });
  const unchanged = unprintedAgainst(aggregate(changed), lacking);
  const others = by === 'park' ? orderedElsewhere(order.items, unchanged, news) : [];
  if (others.length) await printSome({ ...order, followUpBon }, others, `${dueKey}:others`);
  const lines = unprintedAgainst(aggregate(others), unchanged);
  const outcome = await printByCourse({ ...order, followUpBon }, lines, news);
  if (outcome) return changed.length + outcome.printed.length + outcome.failed.length > 0;
  // Only what is a ticket or came from outside may be loaded again.
  const isSoldAtOnce = by === 'payment' && loaded === null;
  await printForKitchen({
    order: { ...order, items: lines, followUpBon },
    businessName: businessName(),
    dueKey,
    ...(!isSoldAtOnce && { record: () => markItemsPrinted(run, order.items, readAt) }),
    ...(report && { report }),
  });
  return lacking.length > 0;
}

/** The same for an order that nobody entered here. */
export const printOrderedElsewhere = (
  order: InRun<KitchenOrder>,
  readAt: number,
  report?: KitchenPrint['report'],
): Promise<boolean> => printLacking(order, { by: 'auto', dueKey: `auto:${readAt}`, readAt, ...(report && { report }) });
