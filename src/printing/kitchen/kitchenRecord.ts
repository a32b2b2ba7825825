import { aggregate, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import {
  type LineCounts,
  type Lines,
  linesExcept,
  linesPaidOff,
  linesPlus,
  linesWithin,
  moreOf,
  type PaidUnits,
  sumLines,
  unitsWithin,
  unprintedAgainst,
  withoutNames,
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

/** Units of a line, by its id where that is known. */
export type LineUnits = PaidUnits & { id?: string | undefined };

interface GoneUnits extends LineUnits {
  /** When that was read. */
  at: number;
}

export interface KitchenPrintSnapshot {
  /** When the order's lines were read that the snapshot was last set to as a whole. */
  billAt: number;
  lines: LineCounts;
  /** The same units by the ids of their lines, as far as these were known. */
  ids: LineCounts;
  /** As what they were printed, by the same ids. */
  keys: Readonly<Record<string, string>>;
  /** The parts that have left the order, by the keys of what took them. */
  paidOff: readonly string[];
  /** Units that the order lists no longer: whoever learns where they have gone takes them along. */
  gone?: readonly GoneUnits[];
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
   */
  by: 'save' | 'sale' | 'payment' | 'accept' | 'fire' | 'auto' | 'print' | 'closed' | 'told' | 'unclear';
  at: number;
  lines: readonly OrderLine[];
}

/** Units that have left the order. */
export interface LeavingPart {
  paid: readonly LineUnits[];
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
  /** Parts that are still to be taken off the record: a print of the order may take half a minute. */
  leaving?: readonly LeavingPart[];
}

const MOST_PAID_OFF = 20;
const MOST_GONE = 30;
const NOTHING: KitchenPrintSnapshot = { billAt: 0, lines: {}, ids: {}, keys: {}, paidOff: [] };
const SEEN_TO: DueNote['by'][] = ['print', 'told', 'unclear'];

const idOf = ({ id }: OrderLine): string | undefined => id;

/** The lines of the order that no print brings out beside what sees to them. `ownKey` is that of the print that asks. */
function seenTo({ due }: KitchenRecord, items: Lines, ownKey?: string): OrderLine[] {
  const ids = new Set((items ?? []).map(idOf));
  const notes = due.filter(({ key, by }) => key !== ownKey && SEEN_TO.includes(by));
  return notes.flatMap(({ lines }) => lines.filter(({ id }) => !id || ids.has(id)));
}

/** What the kitchen lacks of the order as it stands. */
export const lackingOf = (record: KitchenRecord, items: Lines, ownKey?: string): OrderLine[] =>
  unprintedAgainst(sumLines(record.printed?.lines, aggregate(seenTo(record, items, ownKey))), items);

/** The units by which one count is more than the other. */
const unitsBeyond = (units: LineCounts, left: LineCounts): [key: string, qty: number][] =>
  Object.entries(units).flatMap(([key, qty]) => (qty > (left[key] ?? 0) ? [[key, qty - (left[key] ?? 0)]] : []));

/** What has left the order is off the record: what comes later is new then, also where it is the same dish. */
export function followed(record: KitchenRecord, items: Lines, readAt: number): KitchenRecord {
  const { printed } = record;
  if (!printed) return record;
  const own = unprintedAgainst(aggregate(seenTo(record, items)), items);
  const before = withoutNames(printed.lines, items);
  const lines = unitsWithin(before, own);
  const ids = unitsWithin(printed.ids, items, idOf);
  if (JSON.stringify([lines, ids]) === JSON.stringify([printed.lines, printed.ids])) return record;
  const goneIds = unitsBeyond(printed.ids, ids);
  const gone = unitsBeyond(before, lines).flatMap(([key, qty]): GoneUnits[] => {
    const named = goneIds
      .filter(([id]) => printed.keys[id] === key)
      .map(([id, count]) => ({ id, key, qty: count, at: readAt }));
    const others = qty - named.reduce((sum, unit) => sum + unit.qty, 0);
    return others > 0 ? [...named, { key, qty: others, at: readAt }] : named;
  });
  const billAt = Math.max(printed.billAt, readAt);
  return {
    ...record,
    printed: { ...printed, billAt, lines, ids, gone: [...(printed.gone ?? []), ...gone].slice(-MOST_GONE) },
  };
}

/** What the kitchen reads of each line now, where it was printed anew; else what it has read before. */
const keysOf = (printed: Lines, before: KitchenPrintSnapshot): Record<string, string> => ({
  ...before.keys,
  ...Object.fromEntries((printed ?? []).flatMap((line) => (line.id ? [[line.id, lineKey(line)]] : []))),
});

/** All of the order is printed but these lines; of them that stays printed which was it before. */
function printedBut(record: KitchenRecord, items: Lines, off: OrderLine[], readAt: number): KitchenRecord {
  const before = record.printed ?? NOTHING;
  const lines = linesExcept(items, off, before.lines);
  // A record by lines that were read later knows of more.
  const isLate = before.billAt > readAt;
  const printed = {
    ...before,
    billAt: Math.max(before.billAt, readAt),
    lines: isLate ? moreOf(before.lines, lines) : lines,
    ids: linesExcept(items, off, before.ids, idOf),
    keys: keysOf(unprintedAgainst(aggregate(off), items), before),
  };
  const next = { ...record, printed };
  // The next print has come.
  const due = record.due.flatMap((note) => {
    const left = note.by === 'closed' ? linesWithin(aggregate(lackingOf(next, items)), note.lines) : note.lines;
    return left.length ? { ...note, lines: left } : [];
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
  const before = record.printed ?? { ...NOTHING, billAt: readAt };
  const printed = {
    ...before,
    lines: linesPlus(before.lines, lines, cap),
    ids: linesPlus(before.ids, lines, cap, idOf),
    keys: keysOf(lines, before),
  };
  return { ...record, printed };
}

export const withoutNote = (record: KitchenRecord, key: string): KitchenRecord =>
  record.due.some((note) => note.key === key)
    ? { ...record, due: record.due.filter((note) => note.key !== key) }
    : record;

export const withNote = (record: KitchenRecord, note: DueNote): KitchenRecord => ({
  ...record,
  due: [...withoutNote(record, note.key).due, note],
});

/** What an order has of some lines: what the kitchen has got of them, and what it still has to get. */
export interface Share {
  printed: LineUnits[];
  due: OrderLine[];
}

const unitsOf = (qty: unknown): number => Math.max(0, Math.round(Number(qty)) || 0);

/** Takes units out of lines; `units` says which are left to be taken then. */
function takeOut(lines: readonly OrderLine[], units: LineUnits[]) {
  const taken: OrderLine[] = [];
  const left = lines.flatMap((line) => {
    const quantity = line.quantity || 1;
    let gone = 0;
    for (const unit of units) {
      const isSame = unit.id && line.id ? unit.id === line.id : unit.key === lineKey(line);
      const count = isSame ? Math.min(unit.qty, quantity - gone) : 0;
      unit.qty -= count;
      gone += count;
    }
    if (gone) taken.push({ ...line, quantity: gone });
    return gone < quantity ? { ...line, quantity: quantity - gone } : [];
  });
  return { taken, left };
}

/** The record once a part has left the order, and its share of it. */
export function parted(record: KitchenRecord, { paid, since, haveMoved }: Omit<LeavingPart, 'key' | 'childOrderId'>) {
  const open = paid.map((unit) => ({ ...unit, qty: unitsOf(unit.qty) }));
  const share: Share = { printed: [], due: [] };
  const takeNotes = (notes: KitchenRecord['due'], isTaken: (note: DueNote) => boolean) =>
    notes.flatMap((note) => {
      if (!isTaken(note)) return note;
      const { taken, left } = takeOut(note.lines, open);
      if (!taken.length) return note;
      if (note.by === 'print' || !SEEN_TO.includes(note.by)) share.due.push(...taken);
      else share.printed.push(...taken.map((line) => ({ key: lineKey(line), qty: line.quantity ?? 1, id: line.id })));
      return left.length ? { ...note, lines: left } : [];
    });
  const isKnown = ({ by }: DueNote) => by === 'closed' || SEEN_TO.includes(by);
  const due = takeNotes(record.due, isKnown);
  const { printed } = record;
  // What a write was to bring may be printed by now.
  if (!printed) return { left: { ...record, due: takeNotes(due, (note) => !isKnown(note)) }, share };

  // The order may have been read without the part already.
  const wasReadSince = printed.billAt > since;
  const gone = (printed.gone ?? []).map((unit) => ({ ...unit }));
  const ids = { ...printed.ids };
  let { lines } = printed;
  for (const unit of open) {
    const take = (qty: number) => {
      if (qty > 0) share.printed.push({ ...unit, qty });
      unit.qty -= qty;
    };
    for (const each of gone) {
      const isSame = each.id && unit.id ? each.id === unit.id : each.key === unit.key;
      if (!isSame || !(each.at > since || (haveMoved && each.id))) continue;
      const qty = Math.min(each.qty, unit.qty);
      each.qty -= qty;
      take(qty);
    }
    const { id = '' } = unit;
    if (wasReadSince && !(haveMoved && ids[id])) continue;
    const off = linesPaidOff(lines, [unit]);
    lines = off.lines;
    ids[id] = Math.max(0, (ids[id] ?? 0) - unit.qty);
    take(off.credited[unit.key] ?? 0);
  }
  const left: KitchenPrintSnapshot = {
    ...printed,
    lines,
    ids: Object.fromEntries(Object.entries(ids).filter(([, count]) => count)),
    gone: gone.filter(({ qty }) => qty),
  };
  return {
    left: { ...record, printed: left, due: wasReadSince ? due : takeNotes(due, (note) => !isKnown(note)) },
    share,
  };
}

/** Lines have come from another order, and what the kitchen has got of them. */
export function joined(record: KitchenRecord, units: readonly LineUnits[], readAt: number): KitchenRecord {
  if (!units.length) return record;
  const { printed = { ...NOTHING, billAt: readAt } } = record;
  const [lines, ids, keys] = [{ ...printed.lines }, { ...printed.ids }, { ...printed.keys }];
  for (const { key, qty, id } of units) {
    lines[key] = (lines[key] ?? 0) + qty;
    if (!id) continue;
    ids[id] = (ids[id] ?? 0) + qty;
    keys[id] = key;
  }
  return { ...record, printed: { ...printed, lines, ids, keys } };
}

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
