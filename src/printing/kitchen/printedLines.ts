import { now } from '../../platform/clock.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import {
  countsOf,
  type DishUnits,
  followed,
  joined,
  lackingOf,
  takeOut,
  withMorePrinted,
  withPrint,
} from './kitchenRecord.ts';
import { changeRecord, nameOf, readRecords, recordedOrders, recordOf, unknownUnits } from './kitchenRecords.ts';
import type { KitchenRun } from './kitchenRun.ts';
import { type LineCounts, type Lines, unprintedAgainst } from './printedUnits.ts';

/*
 * What this register has printed for the kitchen, order by order. It is noted only in a run of the order, and whoever reads
 * here to print does both in one.
 */

/** The printed units of an order, or null when this register never printed it. */
export async function getPrintedSnapshot(orderId: string): Promise<LineCounts | null> {
  await readRecords();
  const { printed } = recordOf(orderId);
  return printed ? countsOf(printed.units) : null;
}

/** Whether lines of the order were paid apart or went to another table, by this key or by any: its first course may have gone with them. */
export async function havePartsLeft(orderId: string, by?: string): Promise<boolean> {
  await readRecords();
  const { paidOff = [] } = recordOf(orderId).printed ?? {};
  return by ? paidOff.includes(by) : paidOff.length > 0;
}

export async function hasAnyPrintedSnapshot(): Promise<boolean> {
  await readRecords();
  return recordedOrders().some((orderId) => recordOf(orderId).printed);
}

const MOST_FOLLOWED = 300;
/** `updatedAt` of each order as it was last followed. */
const newest = new Map<string, string>();

/**
 * Whatever has left an order takes its units along: paid apart or moved at any register. An older state tells nothing, however
 * late it is heard of.
 */
export async function followOrder(run: KitchenRun, { items, updatedAt }: OrderRecord, readAt = now()): Promise<void> {
  if (!items || !updatedAt || updatedAt < (newest.get(run) ?? '')) return;
  newest.delete(run);
  newest.set(run, updatedAt);
  for (const [orderId] of newest) if (newest.size > MOST_FOLLOWED) newest.delete(orderId);
  const record = recordOf(run);
  if (followed(record, items, readAt) !== record) await changeRecord(run, (before) => followed(before, items, readAt));
}

/** What the kitchen has got of each line of the order, by the ids of the lines: as what it was printed, if that has changed. */
export async function printedById(orderId: string): Promise<Readonly<Record<string, DishUnits>>> {
  await readRecords();
  return Object.fromEntries(
    (recordOf(orderId).printed?.units ?? []).flatMap((unit) =>
      unit.id ? [[unit.id, { ...unit, qty: unit.was ?? unit.qty }]] : [],
    ),
  );
}

/**
 * What the kitchen has got of the lines while they were on other orders: a line keeps its id wherever guests take it, and this
 * register may not have heard of that.
 */
function printedElsewhere(orderId: string, lines: Lines): DishUnits[] {
  const unknown = takeOut(unknownUnits(orderId, lines), recordOf(orderId).printed?.units ?? []).left;
  if (!unknown.length) return [];
  const others = recordedOrders().flatMap((other) => {
    const { units = [], gone = [] } = (other !== nameOf(orderId) && recordOf(other).printed) || {};
    return [...units, ...gone].filter(({ id }) => id);
  });
  return takeOut(others, unknown).taken;
}

/** What the kitchen lacks of the lines. `ownKey` is that of the note that the print is to settle. */
export async function getLackingLines(orderId: string, lines: Lines, ownKey?: string): Promise<OrderLine[]> {
  await readRecords();
  return lackingOf(joined(recordOf(orderId), printedElsewhere(orderId, lines), 0), lines, ownKey);
}

/** The same; without a snapshot, those count as printed that the caller names. */
export async function computeUnprintedItems(
  orderId: string,
  lines: Lines,
  printedOtherwise?: Lines,
): Promise<OrderLine[]> {
  const lacking = await getLackingLines(orderId, lines);
  return recordOf(orderId).printed ? lacking : unprintedAgainst(aggregate(printedOtherwise), lacking);
}

/** Notes that the kitchen has got all that it lacked of the order. `readAt` is when its lines were read from the service. */
export const markItemsPrinted = (run: KitchenRun, lines: Lines, readAt = now()): Promise<boolean> =>
  markItemsPrintedExcept(run, lines, [], readAt);

/** The same without some of them; what was noted of these before stays. */
export const markItemsPrintedExcept = (
  run: KitchenRun,
  lines: Lines,
  excepted: Lines,
  readAt = now(),
): Promise<boolean> => changeRecord(run, (record) => withPrint(record, lines, excepted, readAt));

/** Adds lines that were printed, up to what the order holds of them. */
export const markSubsetPrinted = (run: KitchenRun, printed: Lines, cap: Lines): Promise<boolean> => {
  const at = now();
  return changeRecord(run, (record) => withMorePrinted(record, printed, cap, at));
};
