import { now } from '../../platform/clock.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { hasPendingSplitSettle, type PendingSplitSettle } from '../../unsent/split/pendingSettles.ts';
import { isCoursePrintEffective } from './coursePrint.ts';
import { hasHigherCourse } from './courseRules.ts';
import { dueOf, noteDue, takeInHandAlong } from './dueLines.ts';
import { offerDueLines } from './dueOffers.ts';
import {
  countsOf,
  type DishUnits,
  type LeavingPart,
  takeOut,
  unitsOf,
  withLeaving,
  withMorePrinted,
  withoutIds,
} from './kitchenRecord.ts';
import {
  alongKey,
  changeRecord,
  readRecords,
  recordedOrders,
  recordOf,
  takePartOff,
  unknownUnits,
} from './kitchenRecords.ts';
import { type InRun, type KitchenRun, kitchenRunOfTwo } from './kitchenRun.ts';
import { findOwingOrders, isPrintedHere } from './othersPrint.ts';
import { getLackingLines } from './printedLines.ts';
import { linesWithin, unprintedAgainst } from './printedUnits.ts';

/*
 * Whatever leaves an order takes along what the kitchen has got of it, and what it still has to get: a part that a guest
 * pays apart, a dish that goes to another table.
 */

/** By order, what there is on record of lines that are on this one now: somebody has moved them at another register. */
export async function unitsLeftFor({ id: orderId, items }: OrderRecord): Promise<Map<string, DishUnits[]>> {
  await readRecords();
  const lines = unknownUnits(orderId, items);
  const left = recordedOrders().flatMap((from): [string, DishUnits[]][] => {
    const { printed, due } = recordOf(from);
    const units = [...(printed?.units ?? []), ...(printed?.gone ?? []), ...unitsOf(due.flatMap((note) => note.lines))];
    const counts = countsOf(units.map(({ id = '', qty }) => ({ key: id, qty })));
    const here = lines.flatMap((line) => {
      const qty = Math.min(line.qty, counts[line.id ?? ''] ?? 0);
      return qty ? { ...line, qty } : [];
    });
    return from !== orderId && here.length ? [[from, here]] : [];
  });
  return new Map(left);
}

type Split = Omit<LeavingPart, 'paid' | 'childOrderId'> & { childOrderId: KitchenRun | null };

async function take(run: KitchenRun, part: LeavingPart, isListed: boolean): Promise<void> {
  const { due } = recordOf(run);
  const isWritten = takePartOff(run, part, isListed);
  const { due: left } = recordOf(run);
  const taken = due.filter((note) => !left.includes(note));
  if (part.childOrderId) takeInHandAlong(run, taken, part.childOrderId, alongKey(part.key));
  await isWritten;
}

/** Lines have left their order. */
export async function markSplitPaidOff(
  run: KitchenRun,
  paid: LeavingPart['paid'],
  split: Split,
): Promise<'nothing' | 'no_snapshot' | 'already' | 'rebased' | 'reduced'> {
  if (!paid.length) return 'nothing';
  const { printed } = recordOf(run);
  await take(run, { ...split, paid }, false);
  if (!printed) return 'no_snapshot';
  if (split.key && printed.paidOff.includes(split.key)) return 'already';
  return printed.billAt > split.since ? 'rebased' : 'reduced';
}

/** A guest has paid a part: his own sale brings out what is due of it, though the ticket may list it for a while. */
export async function takeDueOfPart(
  ticket: KitchenRun,
  sale: KitchenRun,
  lines: readonly OrderLine[],
  key: string,
): Promise<void> {
  await findOwingOrders(ticket, lines);
  await take(ticket, { paid: unitsOf(lines), key, since: now(), childOrderId: sale }, true);
}

/**
 * What others have ordered of a ticket for which this register prints may not be out yet when a guest pays it apart: it is due
 * of his sale, under this key. Later courses print with it anyway.
 */
export async function noteUnprintedOfPart(
  ticket: InRun<OrderRecord>,
  sale: KitchenRun,
  lines: readonly OrderLine[],
  key: string,
): Promise<void> {
  const { run, items } = ticket;
  if (!(await isPrintedHere(ticket))) return;
  const lacking = await getLackingLines(run, items);
  const known = (recordOf(run).printed?.units ?? []).filter(({ id }) => id);
  const noted = (await dueOf(sale)).flatMap((note) => note.lines);
  const open = unprintedAgainst(aggregate(noted), linesWithin(aggregate(lacking), takeOut(lines, known).left));
  const due = isCoursePrintEffective(lines) ? open.filter((line) => !hasHigherCourse([line])) : open;
  if (!due.length) return;
  const at = now();
  // While the ticket lists it, nobody prints it there as well.
  const isListed = await hasPendingSplitSettle(run);
  await Promise.all([
    noteDue(sale, { key: alongKey(key), by: 'print', lines: withoutIds(due) }),
    isListed && changeRecord(run, (record) => withMorePrinted(record, due, null, at)),
  ]);
}

/**
 * A part was paid apart and is off its ticket: the record of the ticket follows, behind a print of it that is under way. That
 * is on disk from the start, in one step with what the caller changes beside it.
 */
export function takePaidPartOff({ orderId, ...part }: LeavingPart & { orderId: string }): Promise<unknown> {
  const { paid, key, childOrderId } = part;
  const isNoted = changeRecord(orderId, (record) => withLeaving(record, part));
  const takeOff = kitchenRunOfTwo(orderId, childOrderId ?? orderId, (ticket, child) =>
    markSplitPaidOff(ticket, paid, { ...part, childOrderId: childOrderId ? child : null }),
  );
  const offer = () => {
    const isDue = childOrderId && recordOf(childOrderId).due.some((note) => note.key === alongKey(key));
    if (isDue) void offerDueLines(childOrderId);
  };
  return Promise.all([isNoted, takeOff.then(offer)]);
}

/** The units of a part with the ids of their lines, where the register remembers these. */
const paidUnits = ({ kitchenPaid, body: { paidItems } }: PendingSplitSettle): DishUnits[] =>
  (kitchenPaid ?? []).map((unit, at, all) => ({
    ...unit,
    ...(all.length === paidItems.length && { id: paidItems[at]?.itemId }),
  }));

/** The same for a part of a split bill, as the register remembers it. */
export const takeSettledPartOff = (settle: PendingSplitSettle): Promise<unknown> =>
  takePaidPartOff({
    orderId: settle.orderId,
    paid: paidUnits(settle),
    key: settle.body.splitKey ?? null,
    since: settle.kitchenSince ?? (Date.parse(settle.at) || 0),
    childOrderId: settle.body.childOrderId ?? null,
  });
