import { aggregate, keyByName, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import {
  type LineCounts,
  type Lines,
  linesExcept,
  linesPaidOff,
  linesPlus,
  linesWithin,
  sumLines,
  unprintedAgainst,
} from './printedUnits.ts';

/*
 * What the kitchen has got of an order, and what it still has to get of it. Each dish of the order is one of these, and
 * never two of them:
 *
 *   printed   the kitchen has got it
 *   seen to   its bon did not come out and staff know, or nobody can tell yet whether it is due
 *   lacking   all else
 *
 * So what prints is always the difference between the order as it stands and its record. Whatever leaves the order takes its
 * share of all of it along.
 */

/** Units of a dish as the kitchen reads it, by the id of their line where that is known. */
export interface DishUnits {
  key: string;
  qty: number;
  id?: string | undefined;
  /** How many there were of it, when somebody wants the line otherwise now. */
  was?: number;
}

export interface KitchenPrintSnapshot {
  /** When the order's lines were read that the snapshot was last set to as a whole. */
  billAt: number;
  units: readonly DishUnits[];
  /** Units that the order lists no longer, and when that was read: whoever learns where they have gone takes them along. */
  gone: readonly (DishUnits & { at: number })[];
  /** The parts that have left the order, by the keys of what took them. */
  paidOff: readonly string[];
}

export interface DueNote {
  /** Of the write or the print that brings the lines. The same key again replaces its note. */
  key: string;
  /**
   * What brings them, while that is under way. After it:
   *   "print"    a printer owes them, and staff are asked
   *   "closed"   staff left it at that: they come out with the next print of the order
   *   "told"     staff left it at that, and see to the dishes themselves
   *   "unclear"  a write brings them of which nobody knows yet whether it has reached this order
   *   "left"     the order lists them no longer: whoever learns where they have gone takes them along
   */
  by: 'save' | 'sale' | 'payment' | 'accept' | 'fire' | 'auto' | 'print' | 'closed' | 'told' | 'unclear' | 'left';
  at: number;
  lines: readonly OrderLine[];
}

/** Units that have left the order. */
export interface LeavingPart {
  paid: readonly DishUnits[];
  /** Of what took them; one that is repeated takes nothing more. */
  key: string | null;
  /** When it began. */
  since: number;
  /** The order that they are on now. */
  childOrderId: string | null;
  /** Their lines have kept their ids there. */
  haveMoved?: true;
}

export interface KitchenRecord {
  /** The last change. */
  ts: number;
  /** Missing while this register has printed nothing of the order. */
  printed?: KitchenPrintSnapshot;
  due: readonly DueNote[];
  /** This register has opened the order: nobody has printed any of it before. */
  isOwn?: true;
  /** The courses that were called when this register last heard of the order. */
  called?: readonly number[];
  /** Parts that are still to be taken off the record: a print of the order may take half a minute. */
  leaving?: readonly LeavingPart[];
}

const MOST_PAID_OFF = 20;
const MOST_GONE = 30;
const NOTHING: KitchenPrintSnapshot = { billAt: 0, units: [], gone: [], paidOff: [] };
const SEEN_TO: DueNote['by'][] = ['print', 'told', 'unclear'];

export const unitsOf = (lines: Lines): DishUnits[] =>
  (lines ?? []).map((line) => ({ key: lineKey(line), qty: line.quantity || 1, ...(line.id && { id: line.id }) }));

/** The same, where they are on lines with other ids. */
export const withoutIds = <Item extends { id?: unknown }>(items: readonly Item[]): Omit<Item, 'id'>[] =>
  items.map(({ id: _, ...item }) => item);

/** Units by what the kitchen reads. */
export function countsOf(units: readonly DishUnits[] = []): LineCounts {
  const counts: Record<string, number> = {};
  for (const { key, qty } of units) counts[key] = (counts[key] ?? 0) + qty;
  return counts;
}

/** The lines of the order that no print brings out beside what sees to them. `ownKey` is that of the print that asks. */
function seenTo({ due }: KitchenRecord, items: Lines, ownKey?: string): OrderLine[] {
  const ids = new Set((items ?? []).map(({ id }) => id));
  // The lines of a sale that waits for the service have no ids.
  const isListed = ({ id }: OrderLine) => !id || ids.has(id) || ids.has(undefined);
  const notes = due.filter(({ key, by }) => key !== ownKey && SEEN_TO.includes(by));
  return notes.flatMap(({ lines }) => lines.filter(isListed));
}

/** What the kitchen lacks of the order as it stands. */
export const lackingOf = (record: KitchenRecord, items: Lines, ownKey?: string): OrderLine[] =>
  unprintedAgainst(sumLines(countsOf(record.printed?.units), aggregate(seenTo(record, items, ownKey))), items);

/** What has left the order is off the record: what comes later is new then, also where it is the same dish. */
export function followed(record: KitchenRecord, items: Lines, readAt: number): KitchenRecord {
  const { printed } = record;
  if (!printed) return record;
  const lines = new Map(unitsOf(items).map((line) => [line.id, line]));
  // Registers once knew dishes by their names.
  const named = new Map((items ?? []).map((line) => [keyByName(line), lineKey(line)]));
  const open: Record<string, number> = { ...aggregate(unprintedAgainst(aggregate(seenTo(record, items)), items)) };
  const gone: KitchenPrintSnapshot['gone'][number][] = [];
  const units: DishUnits[] = [];
  const follow = ({ id, was: before, ...unit }: DishUnits) => {
    const line = id ? lines.get(id) : undefined;
    const key = named.get(unit.key) ?? unit.key;
    const was = before ?? unit.qty;
    const qty = Math.min(open[key] ?? 0, was);
    open[key] = (open[key] ?? 0) - qty;
    const left = { id, key, qty };
    if (line && line.key !== key) return void units.push({ ...left, was });
    if (qty < was) gone.push({ ...left, qty: was - qty, at: readAt });
    const same = units.find((each) => id && each.id === id && each.key === key);
    if (same) same.qty += qty;
    else if (qty) units.push(left);
  };
  // A line that is as it was has its units first, as many as it lists, and then one of which somebody wants another dish now.
  const rest: DishUnits[] = [];
  const changed: DishUnits[] = [];
  for (const unit of printed.units) {
    const line = unit.id ? lines.get(unit.id) : undefined;
    if (!line) rest.push(unit);
    else if (line.key !== (named.get(unit.key) ?? unit.key)) changed.push(unit);
    else {
      const { was = unit.qty, ...own } = unit;
      follow({ ...own, qty: Math.min(was, line.qty) });
      if (was > line.qty) rest.push({ ...own, qty: was - line.qty });
    }
  }
  for (const unit of [...changed, ...rest]) follow(unit);
  const isKnown = (unit: DishUnits) =>
    printed.units.some(({ id, key, qty }) => id === unit.id && key === unit.key && qty === unit.qty);
  if (!gone.length && units.every(isKnown)) return record;
  const billAt = Math.max(printed.billAt, readAt);
  return { ...record, printed: { ...printed, billAt, units, gone: [...printed.gone, ...gone].slice(-MOST_GONE) } };
}

/** All of the order is printed but these lines; of them that stays printed which was it before. */
function printedBut(before: KitchenRecord, items: Lines, off: readonly OrderLine[], readAt: number): KitchenRecord {
  // A record by lines that were read later knows of more.
  const isLate = !!before.printed && before.printed.billAt > readAt;
  const record = isLate ? before : followed(before, items, readAt);
  const { printed = NOTHING } = record;
  const { taken, left } = takeOut(items ?? [], unitsOf(off));
  // Those that are off count first as what is left out.
  const lines = linesWithin(linesExcept(items, off, countsOf(printed.units)), [...taken, ...left]);
  const units = isLate
    ? [...printed.units, ...unitsOf(unprintedAgainst(countsOf(printed.units), lines))]
    : unitsOf(lines);
  const next = { ...record, printed: { ...printed, billAt: Math.max(printed.billAt, readAt), units } };
  // The next print has come.
  const due = record.due.flatMap((note) => {
    const open = note.by === 'closed' ? linesWithin(aggregate(lackingOf(next, items)), note.lines) : note.lines;
    return open.length ? { ...note, lines: open } : [];
  });
  return { ...next, due };
}

/** The kitchen has got all that it lacked, but for what this print has held back. */
export const withPrint = (record: KitchenRecord, items: Lines, held: Lines, readAt: number): KitchenRecord =>
  printedBut(record, items, [...(held ?? []), ...seenTo(record, items)], readAt);

/**
 * Others have printed the order: whoever saves a line prints it, but for what waits for its course and what is due here.
 * `ownKey` is that of what this register adds just now.
 */
export const withOthersPrint = (
  record: KitchenRecord,
  items: Lines,
  waiting: Lines,
  readAt: number,
  ownKey?: string,
): KitchenRecord => {
  const due = record.due.filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  return printedBut(record, items, [...(waiting ?? []), ...due], readAt);
};

/** Adds lines that were printed, up to what the order holds of them. */
export function withMorePrinted(record: KitchenRecord, lines: Lines, cap: Lines, readAt: number): KitchenRecord {
  const { printed = { ...NOTHING, billAt: readAt } } = record;
  const keys = new Map((lines ?? []).map((line) => [line.id, lineKey(line)]));
  // A line that is printed anew is what it is now.
  const before = printed.units.filter(({ id, key }) => !id || (keys.get(id) ?? key) === key);
  const added = linesWithin(linesPaidOff(linesPlus(countsOf(before), lines, cap), before).lines, lines);
  return { ...record, printed: { ...printed, units: [...before, ...unitsOf(added)] } };
}

export const withoutNote = (record: KitchenRecord, key: string): KitchenRecord =>
  record.due.some((note) => note.key === key)
    ? { ...record, due: record.due.filter((note) => note.key !== key) }
    : record;

export const withNote = (record: KitchenRecord, note: DueNote): KitchenRecord => ({
  ...record,
  due: [...withoutNote(record, note.key).due, note],
});

/** The record without some lines of the notes that are meant. */
export const withoutLines = (
  record: KitchenRecord,
  lines: readonly OrderLine[],
  isMeant: (note: DueNote) => boolean,
): KitchenRecord => ({
  ...record,
  due: record.due.flatMap((note) => {
    const left = isMeant(note) ? takeOut(note.lines, unitsOf(lines)).left : note.lines;
    return left.length ? { ...note, lines: left } : [];
  }),
});

/** Lines with the ids that they have on an order, as far as it lists them: what was added last is its newest. */
export function named(lines: readonly OrderLine[], items: Lines): OrderLine[] {
  const open = takeOut(items ?? [], unitsOf(lines.filter(({ id }) => id))).left.toReversed();
  return lines.flatMap((line) => {
    if (line.id) return line;
    const found = takeOut(open, unitsOf([line]));
    open.splice(0, open.length, ...found.left);
    const there = found.taken.map(({ id, quantity = 1 }) => ({ ...line, quantity, ...(id && { id }) }));
    return [...there, ...found.open.map(({ qty }) => ({ ...line, quantity: qty }))];
  });
}

/** Of what was due under a key, and has left the order. */
export const leftKey = (key: string): string => `left:${key}`;

/** What is due under this key stays so where guests have taken it, whatever prints of the order. */
export function withLeft(record: KitchenRecord, key: string, items: Lines): KitchenRecord {
  const note = record.due.find((each) => each.key === key);
  if (!note || note.by === 'left') return record;
  const missing = takeOut(note.lines, unitsOf(items)).left;
  // A line may have another id by now: that of a part is the one that it had on its ticket.
  const { left: others } = takeOut(items ?? [], [...unitsOf(note.lines), ...(record.printed?.units ?? [])]);
  const lines = takeOut(missing, withoutIds(unitsOf(others))).left;
  if (!lines.length) return record;
  const listed = withoutLines(record, lines, (each) => each === note);
  return withNote(listed, { ...note, key: leftKey(key), by: 'left', lines });
}

/** What an order has of some lines: what the kitchen has got of them, and what it still has to get. */
export interface Share {
  printed: DishUnits[];
  due: OrderLine[];
  /** What may be a write's: nobody knows yet whether it still has to get that. */
  unclear: DueNote[];
}

/** Takes units out of a list: by their line, or by their dish where that is not known. `open` is what it does not hold. */
export function takeOut<Item extends OrderLine | DishUnits>(items: readonly Item[], units: readonly DishUnits[]) {
  const open = units.map((unit) => ({ ...unit, qty: Math.round(unit.qty) }));
  const taken: Item[] = [];
  const left = items.flatMap((item) => {
    const { key, qty: count } = 'key' in item ? item : { key: lineKey(item), qty: item.quantity || 1 };
    const some = (qty: number): Item => ({ ...item, ...('key' in item ? { qty } : { quantity: qty }) });
    let gone = 0;
    for (const unit of open) {
      const isSame = unit.id && item.id ? unit.id === item.id : unit.key === key;
      const qty = isSame ? Math.min(unit.qty, count - gone) : 0;
      unit.qty -= qty;
      gone += qty;
    }
    if (!gone) return item;
    taken.push(some(gone));
    return gone < count ? some(count - gone) : [];
  });
  return { taken, left, open: open.filter(({ qty }) => qty) };
}

/** The record once a part has left the order, and its share of it. */
export function parted(record: KitchenRecord, { paid, since, haveMoved }: Omit<LeavingPart, 'key' | 'childOrderId'>) {
  let open = paid;
  const share: Share = { printed: [], due: [], unclear: [] };
  const ids = new Set(paid.map(({ id }) => id));
  // The order may have been read without the part already.
  const wasReadSince = (record.printed?.billAt ?? 0) > since;
  const takeNotes = (notes: KitchenRecord['due'], states: readonly DueNote['by'][], areLeft = false) =>
    notes.flatMap((note) => {
      if (states.includes(note.by) === areLeft) return note;
      // What a write was to bring may be printed by now, and the same be ordered anew.
      const isMeant = ({ id }: OrderLine) => !areLeft || !wasReadSince || (!!id && ids.has(id));
      const out = takeOut(note.lines.filter(isMeant), open);
      if (!out.taken.length) return note;
      open = out.open;
      if (note.by === 'unclear') share.unclear.push({ ...note, lines: out.taken });
      else if (note.by === 'told') share.printed.push(...unitsOf(out.taken));
      else share.due.push(...out.taken);
      const left = [...note.lines.filter((line) => !isMeant(line)), ...out.left];
      return left.length ? { ...note, lines: left } : [];
    });
  const KNOWN: DueNote['by'][] = [...SEEN_TO, 'closed', 'left'];
  const due = takeNotes(record.due, KNOWN);
  const { printed = NOTHING } = record;
  const take = <Units extends DishUnits>(from: readonly Units[], isOpen: (unit: Units) => boolean): Units[] => {
    const out = takeOut(from.filter(isOpen), open);
    open = out.open;
    share.printed.push(...out.taken.map(({ key, qty, id }) => ({ key, qty, id })));
    return [...from.filter((unit) => !isOpen(unit)), ...out.left];
  };
  const isMoved = ({ id }: DishUnits) => !!haveMoved && !!id && ids.has(id);
  const gone = take(printed.gone, (unit) => unit.at > since || isMoved(unit));
  const left = take(printed.units, (unit) => !wasReadSince || isMoved(unit));
  return {
    left: {
      ...record,
      ...(record.printed && { printed: { ...printed, units: left, gone } }),
      due: takeNotes(due, KNOWN, true),
    },
    share,
  };
}

/** Lines have come from another order, and what the kitchen has got of them. */
export const joined = (record: KitchenRecord, units: readonly DishUnits[], readAt: number): KitchenRecord => {
  const { printed = { ...NOTHING, billAt: readAt } } = record;
  return units.length ? { ...record, printed: { ...printed, units: [...printed.units, ...units] } } : record;
};

const withoutLeaving = ({ leaving = [], ...record }: KitchenRecord, key: string | null): KitchenRecord => {
  const others = leaving.filter((part) => part.key !== key);
  return others.length ? { ...record, leaving: others } : record;
};

/** Only a part with a key can be taken off twice without harm. */
export const withLeaving = (record: KitchenRecord, part: LeavingPart): KitchenRecord =>
  part.key && part.paid.length
    ? { ...record, leaving: [...(withoutLeaving(record, part.key).leaving ?? []), part] }
    : record;

/** Notes that a part is off the record. */
export function withPartLeft(record: KitchenRecord, key: string | null): KitchenRecord {
  const { printed, ...rest } = withoutLeaving(record, key);
  if (!key || !printed) return { ...rest, ...(printed && { printed }) };
  const paidOff = [...printed.paidOff.filter((each) => each !== key), key].slice(-MOST_PAID_OFF);
  return { ...rest, printed: { ...printed, paidOff } };
}
