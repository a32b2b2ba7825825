import { now } from '../../platform/clock.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { type PendingSplitSettle, readPendingSplitSettles } from '../../unsent/split/pendingSettles.ts';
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

/** What others have ordered of a ticket for which this register prints may not be out yet; later courses print with the part. */
async function noteUnprinted(
  ticket: InRun<OrderRecord>,
  sale: KitchenRun,
  part: readonly OrderLine[],
  key: string,
): Promise<void> {
  if (!(await isPrintedHere(ticket))) return;
  const { run, items } = ticket;
  // Once the part is off its ticket, what the kitchen has got of it is on the record of the sale.
  const isOff = !(await readPendingSplitSettles()).some(({ body }) => body.splitKey === key);
  const known = (recordOf(run).printed?.units ?? []).filter(({ id }) => id);
  const lacking = isOff
    ? await getLackingLines(sale, withoutIds(part))
    : linesWithin(aggregate(await getLackingLines(run, items)), takeOut(part, known).left);
  const notes = [...(await dueOf(run)), ...(await dueOf(sale))];
  const open = unprintedAgainst(aggregate(notes.flatMap(({ lines }) => lines)), lacking);
  const due = isCoursePrintEffective(part) ? open.filter((line) => !hasHigherCourse([line])) : open;
  const along = notes.find((note) => note.key === alongKey(key))?.lines ?? [];
  if (due.length) await noteDue(isOff ? sale : run, { key: alongKey(key), by: 'print', lines: [...along, ...due] });
}

/** A guest has paid a part: his own sale brings out what is due of it, though the ticket may list it for a while. */
export async function takeDueOfPart(
  ticket: KitchenRun,
  sale: KitchenRun,
  lines: readonly OrderLine[],
  key: string,
  /** The ticket as it listed the part. */
  listed: OrderRecord = { id: ticket, items: [...lines] },
): Promise<void> {
  await findOwingOrders(ticket, lines);
  await noteUnprinted({ ...listed, run: ticket }, sale, lines, key);
  await take(ticket, { paid: unitsOf(lines), key, since: now(), childOrderId: sale }, true);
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
