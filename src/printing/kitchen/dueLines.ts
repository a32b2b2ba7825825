import { now } from '../../platform/clock.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { type Stored, storedMarker } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { aggregate, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { usePrinterStore } from '../printerStore.ts';
import { linesForPrinter } from './kitchenBonContent.ts';
import { kitchenPrintersOf } from './kitchenPrinters.ts';

/*
 * What the kitchen still has to get, on disk before the write that brings it and before an automatic print: so no power
 * cut leaves the kitchen without an order.
 *
 *   void noteDue(ticket.id, { key: writeKey, by: 'save', lines });   // right before api.post: on disk before its copy
 *   await noteDue(order.id, { key: 'accept', by: 'accept', lines }); // a write that leaves no copy has to wait for it
 *   …
 *   await settleDue(order.id, writeKey);                             // in the run: the bon is out
 *   await settleDue(order.id, writeKey, failedLines);                // some printers failed: until their alert is closed
 *   letGoOfDue(order.id, writeKey);                                  // nobody here sees to it any more: it is offered
 *
 * Lines of an order without id lie under the key of its write until `moveDue`. When the write is refused or given up, or
 * the order is cancelled, `dropDue` forgets them. `dueOffers.ts` offers what nobody has in hand.
 */

export interface DueNote {
  /** Of the write or the print that brings the lines. The same key again replaces its note. */
  key: string;
  /** What brings them; "print": they are in the order, and only their bon is missing. */
  by: 'save' | 'sale' | 'payment' | 'accept' | 'fire' | 'auto' | 'print';
  at: number;
  lines: OrderLine[];
  /** Staff know, and left it at that: the lines come out with the next print of the order, but are not offered. */
  isClosed?: true;
  /** Only the note tells that they are missing: the order's record counts them as printed. */
  isCounted?: true;
  /** All of them are on their way to the printers, also those that should have waited for their course. */
  isSent?: true;
  /** Orders whose record counts the lines as printed, since nobody could tell then on which of them they are. */
  countedOn?: string[];
}

const PREFIX = 'kitchen_due_v1:';
const KEPT_MS = 259200000;
const MOST_ORDERS = 300;

const isNote = (value: unknown): value is DueNote =>
  isRecord(value) && typeof value.key === 'string' && Number.isFinite(value.at) && Array.isArray(value.lines);

const readNotes = (value: unknown): DueNote[] | undefined =>
  Array.isArray(value) && value.every(isNote) ? value : undefined;

/** Of each order with notes in this run or, once they are read, from an earlier one. */
const stores = new Map<string, Stored<DueNote[] | null>>();

function storeOf(orderId: string): Stored<DueNote[] | null> {
  const store = stores.get(orderId) ?? storedMarker(PREFIX + orderId, readNotes);
  stores.set(orderId, store);
  return store;
}

let reading: Promise<void> | undefined;

/** Reads once what an earlier run left. Rejects while the storage cannot be read. */
function readAll(): Promise<void> {
  reading ??= storage
    .getAll(PREFIX)
    .then(async (texts) => {
      const ids = Object.keys(texts).flatMap((key) => (key.endsWith('_unreadable') ? [] : [key.slice(PREFIX.length)]));
      await Promise.all(ids.map((id) => storeOf(id).read()));
    })
    .catch((error) => {
      reading = undefined;
      throw error;
    });
  return reading;
}

const change = (orderId: string, next: (notes: DueNote[]) => DueNote[]): Promise<boolean> =>
  storeOf(orderId).change((notes) => {
    const left = next(notes ?? []);
    return left.length ? left : null;
  });

/** Notes that a sale, a run or an alert of this run of the register sees to. */
const inHand = new Set<string>();
/** Notes that this run of the register has made: the bon of another may have come out before the power went. */
const own = new Set<string>();
const handOf = (orderId: string, key: string): string => `${orderId} ${key}`;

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
  return change(orderId, (notes) => [...notes.filter(({ key }) => key !== note.key), noted]);
}

/** Right before a print: it may bring out more than was noted under its key, since others have ordered too. */
export async function notePrint(
  orderId: string,
  key: string,
  lines: readonly OrderLine[],
  isSent = false,
): Promise<void> {
  const noted = (await dueOf(orderId)).find((note) => note.key === key);
  if (!isSent && !linesBeyond(aggregate(noted?.lines), lines).length) return;
  const note = () => noteDue(orderId, { key, by: noted?.by ?? 'auto', lines: [...lines], ...(isSent && { isSent }) });
  // The host may have ended during the write. The print waits until it is back, and so does a second try.
  if (!(await note())) await note();
}

/** The bon of these lines is out, or its alert was closed; `left` are those that a printer still owes. */
export function settleDue(
  orderId: string,
  key: string,
  left: readonly OrderLine[] = [],
  fields: Pick<DueNote, 'isCounted'> = {},
): Promise<boolean> {
  if (left.length) return noteDue(orderId, { ...fields, key, by: 'print', lines: [...left] });
  const at = movedTo.get(orderId) ?? orderId;
  inHand.delete(handOf(at, key));
  if (!stores.has(at)) return Promise.resolve(true);
  return change(at, (notes) => notes.filter((note) => note.key !== key));
}

/** Staff have closed the alert about lines that count as unprinted: whoever prints for the order next brings them along. */
export const closeDue = (orderId: string, key: string): Promise<boolean> =>
  change(orderId, (notes) => notes.map((note) => (note.key === key ? { ...note, isClosed: true } : note)));

/** Lines of a note have left the order. */
export const takeOffDue = (orderId: string, key: string, gone: readonly OrderLine[]): Promise<boolean> =>
  change(orderId, (notes) =>
    notes.flatMap((note) => {
      const lines = note.key === key ? linesBeyond(aggregate(gone), note.lines) : note.lines;
      return lines.length ? [{ ...note, lines }] : [];
    }),
  );

/** The notes of other orders about lines that are on this one now. */
export async function dueLeftFor({ id: orderId, items }: OrderRecord): Promise<[from: string, note: DueNote][]> {
  await dueIsKnown();
  const ids = new Set((items ?? []).flatMap(({ id }) => id ?? []));
  return [...stores].flatMap(([from, store]) => {
    const notes = from === orderId ? [] : (store.current() ?? []);
    return notes.flatMap((note): [string, DueNote][] => {
      const lines = note.lines.filter(({ id }) => id && ids.has(id));
      return lines.length ? [[from, { ...note, lines }]] : [];
    });
  });
}

/** The record of an order is about to count lines that may be on it, but are still due under the key of their write. */
export const noteCounted = (writeKey: string, orderId: string): Promise<boolean> =>
  change(writeKey, (notes) => notes.map((note) => ({ ...note, countedOn: [...(note.countedOn ?? []), orderId] })));

/** The record of the order counts none of its due lines any more. */
export const noteUncounted = (orderId: string): Promise<boolean> =>
  change(orderId, (notes) => notes.map(({ countedOn: _counted, ...note }) => note));

/** What printers owed of the order, and its record counted as missing, is out by now, or a newer note tells of it. */
export async function settleFailedDue(orderId: string): Promise<void> {
  const isOut = ({ by, isCounted }: DueNote) => by === 'print' && !isCounted;
  if ((await dueOf(orderId)).some(isOut)) await change(orderId, (notes) => notes.filter((note) => !isOut(note)));
}

/** An alert about these lines is open, or a run prints them. */
export const takeInHand = (orderId: string, key: string): void => void inHand.add(handOf(orderId, key));

/** Whether the lines were due before the register started: a bon that they get now may be the second. */
export const isFromEarlierRun = (orderId: string, { key }: DueNote): boolean => !own.has(handOf(orderId, key));

/** Nobody here sees to these lines any more, and nobody knows that they are out. */
export const letGoOfDue = (orderId: string, key: string): void => void inHand.delete(handOf(orderId, key));

/** The orders that writes have made in this run, by the keys of the writes. */
const movedTo = new Map<string, string>();

/** The write has made an order of its lines: they go on under its id. */
export async function moveDue(writeKey: string, orderId: string): Promise<void> {
  const notes = stores.get(writeKey)?.current();
  if (!notes || writeKey === orderId) return;
  movedTo.set(writeKey, orderId);
  for (const { key } of notes)
    for (const keys of [inHand, own]) if (keys.delete(handOf(writeKey, key))) keys.add(handOf(orderId, key));
  const isMoved = ({ key }: DueNote) => notes.some((note) => note.key === key);
  // Without waiting in between: the disk never has them under neither id, nor under both.
  await Promise.all([
    change(writeKey, () => []),
    change(orderId, (others) => [...others.filter((note) => !isMoved(note)), ...notes]),
  ]);
}

/** Nobody has to cook this any more: the order was cancelled, or its write refused or given up. */
export async function dropDue(orderId: string): Promise<void> {
  for (const { key } of await dueOf(orderId)) inHand.delete(handOf(orderId, key));
  if (stores.has(orderId)) await change(orderId, () => []);
}

/** Waits until all that an earlier run left is known: nothing prints while the storage cannot be read, either. */
export const dueIsKnown = (): Promise<void> => surely(readAll);

/** What is due of an order, as far as the register can tell now. */
export async function dueOf(orderId: string): Promise<readonly DueNote[]> {
  await readAll().catch(() => {});
  return stores.get(orderId)?.current() ?? [];
}

/** What is due and nobody here has in hand, by order id, the newest first. Too old and too many ones are forgotten. */
export async function abandonedDue(): Promise<[orderId: string, notes: DueNote[]][]> {
  await dueIsKnown();
  const newestOf = (notes: readonly DueNote[]) => Math.max(...notes.map(({ at }) => at));
  const all = [...stores].flatMap(([orderId, store]) => {
    const notes = store.current();
    return notes ? [{ orderId, notes, newest: newestOf(notes) }] : [];
  });
  all.sort((a, b) => b.newest - a.newest);
  const isKept = ({ newest }: (typeof all)[number], at: number) => at < MOST_ORDERS && now() - newest < KEPT_MS;
  for (const [at, each] of all.entries()) if (!isKept(each, at)) void change(each.orderId, () => []);
  return all.filter(isKept).flatMap(({ orderId, notes }) => {
    const abandoned = notes.filter(({ key, isClosed }) => !isClosed && !inHand.has(handOf(orderId, key)));
    return abandoned.length ? [[orderId, abandoned] as [string, DueNote[]]] : [];
  });
}
