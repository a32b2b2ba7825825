import { now } from '../../platform/clock.ts';
import { isUnwritten, traceOnDisk } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { noAnswer } from '../../service/apiFailure.ts';
import { aggregate, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { usePrinterStore } from '../printerStore.ts';
import { linesForPrinter } from './kitchenBonContent.ts';
import { kitchenPrintersOf } from './kitchenPrinters.ts';
import {
  type DueNote,
  joined,
  leftKey,
  named,
  takeOut,
  unitsOf,
  withNote,
  withoutIds,
  withoutLines,
  withoutNote,
} from './kitchenRecord.ts';
import {
  changeRecord,
  nameOf,
  readRecords,
  recordedOrders,
  recordOf,
  recordsAreKnown,
  renameRecord,
} from './kitchenRecords.ts';
import type { KitchenRun } from './kitchenRun.ts';
import type { Lines } from './printedUnits.ts';

/*
 * What the kitchen still has to get, on disk before the write that brings it and before an automatic print: so no power
 * cut leaves the kitchen without an order.
 *
 *   void noteDue(ticket.id, { key: writeKey, by: 'save', lines });   // right before api.post: on disk before its copy
 *   await noteDueFirst(order.id, { key: 'accept', by: 'accept', lines }); // a write that leaves no copy has to wait for it
 *   …
 *   await noteOutcome(run, writeKey, { printed, failed });           // some printers failed: until their alert is closed
 *   await settleDue(order.id, writeKey);                             // nothing of it is due any more
 *   letGoOfDue(order.id, writeKey);                                  // nobody here sees to it any more: it is offered
 *
 * Lines of an order without id lie under the key of its write until `moveDue`. When the write is refused or given up, or
 * the order is cancelled, `dropDue` forgets them. `dueOffers.ts` offers what nobody has in hand.
 */

/** Notes that a sale, a run or an alert of this run of the register sees to. */
const inHand = new Set<string>();
/** Notes that this run of the register has made: the bon of another may have come out before the power went. */
const own = new Set<string>();
const handOf = (orderId: string, key: string): string => `${nameOf(orderId)} ${key}`;

/** The lines that this register's printers take to the kitchen: without such a printer it owes the kitchen nothing. */
function printableHere(lines: readonly OrderLine[]): OrderLine[] {
  const printers = kitchenPrintersOf(usePrinterStore.getState().printers);
  return lines.filter((line) => printers.some((printer) => linesForPrinter(printer, [line]).length));
}

/** Puts lines on disk that the kitchen has to get. Answers whether they are there. */
export function noteDue(orderId: string, note: Omit<DueNote, 'at'>): Promise<boolean> {
  const lines = printableHere(note.lines);
  if (!lines.length) return settleDue(orderId, note.key);
  takeInHand(orderId, note.key);
  own.add(handOf(orderId, note.key));
  const noted = { ...note, lines, at: now() };
  return changeRecord(orderId, (record) => withNote(record, noted));
}

/** The same for a write that leaves no copy on the disk. A full disk keeps nobody from it; without a host it fails, as the write would. */
export async function noteDueFirst(orderId: string, note: Omit<DueNote, 'at'>): Promise<void> {
  if (await noteDue(orderId, note)) return;
  await traceOnDisk().catch(() => {
    throw noAnswer();
  });
}

/**
 * Right before a print: it may bring out more than was noted under its key, since others have ordered too. `by` tells
 * what brings them, unless that is noted already; "print": all of them are on their way to the printers, also those that
 * should have waited for their course.
 */
export async function notePrint(
  run: KitchenRun,
  key: string,
  lines: readonly OrderLine[],
  by: 'auto' | 'fire' | 'print' = 'auto',
): Promise<void> {
  const noted = recordOf(run).due.find((note) => note.key === key);
  if (by === 'print') await noteDue(run, { key, by, lines });
  else if (linesBeyond(aggregate(noted?.lines), lines).length) await noteDue(run, { key, by: noted?.by ?? by, lines });
  // A full disk keeps no dish from the kitchen. But while the host is away, the disk was not even asked: the print waits.
  if (isUnwritten()) await surely(traceOnDisk);
}

/** A print under this key has come to its end. What failed is due, and so is what had failed before and was not printed now. */
export function noteOutcome(
  run: KitchenRun,
  key: string,
  { printed, failed }: { printed: readonly OrderLine[]; failed: readonly OrderLine[] },
): Promise<boolean> {
  const note = recordOf(run).due.find((each) => each.key === key);
  const before = note?.by === 'print' ? linesBeyond(aggregate([...printed, ...failed]), note.lines) : [];
  const lines = [...before, ...failed];
  return lines.length ? noteDue(run, { key, by: 'print', lines }) : settleDue(run, key);
}

/** Nothing is due under this key any more. */
export function settleDue(orderId: string, key: string): Promise<boolean> {
  inHand.delete(handOf(orderId, key));
  const settle = () => changeRecord(orderId, (record) => withoutNote(record, key));
  // Most sales have nothing for the kitchen, and write nothing.
  return recordOf(orderId).due.length ? settle() : readRecords().then(settle);
}

/** Staff have closed the alert about lines. "closed": the next print of the order brings them along; "told": nothing does. */
export const closeDue = (orderId: string, key: string, by: 'closed' | 'told'): Promise<boolean> =>
  changeRecord(orderId, (record) => ({
    ...record,
    due: record.due.map((note) => (note.key === key ? { ...note, by } : note)),
  }));

/** An alert about these lines is open, or a run prints them. */
export const takeInHand = (orderId: string, key: string): void => void inHand.add(handOf(orderId, key));

/** Whether the lines were due before the register started: a bon that they get now may be the second. */
export const isFromEarlierRun = (orderId: string, { key }: Pick<DueNote, 'key'>): boolean =>
  !own.has(handOf(orderId, key));

/** Nobody here sees to these lines any more, and nobody knows that they are out. */
export const letGoOfDue = (orderId: string, key: string): void => void inHand.delete(handOf(orderId, key));

/** Lines of these notes are due at another order now, under one key: whoever sees to them sees to them there. */
export function takeInHandAlong(from: string, notes: readonly DueNote[], to: string, newKey: string): void {
  if (notes.some(({ key }) => inHand.has(handOf(from, key)))) takeInHand(to, newKey);
  if (notes.some((note) => isFromEarlierRun(from, note))) own.delete(handOf(to, newKey));
  else if (notes.length) own.add(handOf(to, newKey));
}

/**
 * It is known by now which order the write has made, or that it has made none. Where else its lines might have been, somebody
 * else has ordered and printed them; but those that have left its order are still to be looked for.
 */
function clearUp(writeKey: string): void {
  const lost = recordOf(writeKey).due.flatMap(({ key, lines }) =>
    [writeKey, leftKey(writeKey)].includes(key) ? lines : [],
  );
  for (const orderId of recordedOrders()) {
    const note = recordOf(orderId).due.find(({ key, by }) => key === writeKey && by === 'unclear');
    const { left = [] } = note ? takeOut(note.lines, unitsOf(lost)) : {};
    const at = now();
    if (left.length)
      void changeRecord(orderId, (record) =>
        joined(
          withoutLines(record, left, ({ key }) => key === writeKey),
          unitsOf(left),
          at,
        ),
      );
  }
}

/** What is due under this key gets the ids of its lines on the order. By these it is found wherever guests take it. */
export function nameDue(orderId: string, key: string, items: Lines): void {
  const { due, printed } = recordOf(orderId);
  const isMeant = (note: DueNote) => note.key === key && note.lines.some(({ id }) => !id);
  const others = takeOut(items ?? [], printed?.units ?? []).left;
  if (due.some(isMeant))
    void changeRecord(orderId, (record) => ({
      ...record,
      due: record.due.map((note) => (isMeant(note) ? { ...note, lines: named(note.lines, others) } : note)),
    }));
}

/** The write has made an order of its lines: they go on under its id. */
export async function moveDue(writeKey: string, { id, items }: OrderRecord): Promise<void> {
  for (const note of recordOf(writeKey).due) takeInHandAlong(writeKey, [note], id, note.key);
  const isRenamed = renameRecord(writeKey, id);
  nameDue(id, writeKey, items);
  clearUp(writeKey);
  await isRenamed;
}

/** Nobody has to cook this any more: the order was cancelled, or its write refused or given up. */
export async function dropDue(orderId: string): Promise<void> {
  await readRecords();
  const { due } = recordOf(orderId);
  for (const { key } of due) inHand.delete(handOf(orderId, key));
  // The last run of the register may have printed it before the power went: then the kitchen has to hear that it is off.
  const begun = due.filter((note) => isDue(note) && isFromEarlierRun(orderId, note)).flatMap(({ lines }) => lines);
  const at = now();
  const isDropped = changeRecord(orderId, (record) =>
    // Of a line that is on another order nobody knows that the kitchen has got it.
    record.due.length ? joined({ ...record, due: [] }, withoutIds(unitsOf(begun)), at) : record,
  );
  clearUp(orderId);
  await isDropped;
}

const isDue = ({ by }: DueNote): boolean => by !== 'told' && by !== 'unclear';

/** What is due of an order, as far as the register can tell now. */
export async function dueOf(orderId: string): Promise<readonly DueNote[]> {
  await readRecords();
  return recordOf(orderId).due.filter(isDue);
}

/** What is due and nobody here has in hand, by order id, the newest first. */
export async function abandonedDue(): Promise<[orderId: string, notes: DueNote[]][]> {
  await recordsAreKnown();
  const all = recordedOrders().map((orderId): [string, DueNote[]] => {
    const notes = recordOf(orderId).due.filter(isDue);
    return [orderId, notes.filter(({ key, by }) => by !== 'closed' && !inHand.has(handOf(orderId, key)))];
  });
  const newestOf = ([, notes]: (typeof all)[number]) => Math.max(...notes.map(({ at }) => at));
  return all.filter(([, notes]) => notes.length).sort((one, other) => newestOf(other) - newestOf(one));
}
