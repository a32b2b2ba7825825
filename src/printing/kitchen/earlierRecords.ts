import { isRecord } from '../../platform/outsideData.ts';
import { inOneStep, storedList, storedRecords, storedTable } from '../../platform/storedValues.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import {
  type DueNote,
  type KitchenRecord,
  type LeavingPart,
  parted,
  unitsOf,
  withLeaving,
  withNote,
} from './kitchenRecord.ts';
import { type LineCounts, linesPaidOff } from './printedUnits.ts';

/*
 * What registers have on their disks that were set up before an order had one record: what was printed of it lay in one
 * table, by the names of dishes at first, and what was due of it in notes. A dish could be in both.
 */

interface EarlierPrint {
  ts: number;
  billAt?: number;
  lines: Record<string, number>;
  ids?: Record<string, number>;
  keys?: Record<string, string>;
  paidOff?: string[];
}

interface EarlierNote extends Omit<DueNote, 'lines'> {
  lines: OrderLine[];
  isClosed?: true;
  isSent?: true;
  /** The order's record counts the lines as printed. */
  isCounted?: true;
  /** Other orders whose records do. */
  countedOn?: string[];
}

const readPrint = (value: unknown) =>
  isRecord(value) && Number.isFinite(value.ts) && isRecord(value.lines)
    ? recordByCounts(value as unknown as EarlierPrint)
    : undefined;
const areRecords = (value: unknown): boolean => Array.isArray(value) && value.every(isRecord);
const isNote = (value: unknown): value is EarlierNote =>
  isRecord(value) && typeof value.key === 'string' && Number.isFinite(value.at) && areRecords(value.lines);

const byName = storedTable('kitchen-printed-v1', readPrint);
const printed = storedTable('kitchen_record_v2', readPrint);
const due = storedRecords('kitchen_due_v1:', (value) =>
  Array.isArray(value) && value.every(isNote) ? value : undefined,
);

/** Parts that were still to be taken off what was printed. */
const leaving = storedList('kitchen_leaving_parts_v1', (value) =>
  isRecord(value) && typeof value.orderId === 'string' && areRecords(value.paid)
    ? (value as unknown as LeavingPart & { orderId: string })
    : undefined,
);

export const readEarlierRecords = (): Promise<unknown> =>
  Promise.all([byName.read(), printed.read(), due.read(), leaving.read()]);

export function recordByCounts(print: EarlierPrint): KitchenRecord {
  const { ts, billAt = ts, lines, ids = {}, keys = {}, paidOff = [] } = print;
  let left: LineCounts = lines;
  const named = Object.entries(ids).flatMap(([id, was]) => {
    const { [id]: key } = keys;
    if (!key) return [];
    const { lines: others, credited } = linesPaidOff(left, [{ key, qty: was }]);
    left = others;
    return { id, key, qty: credited[key] ?? 0, ...(credited[key] !== was && { was }) };
  });
  const others = Object.entries(left).map(([key, qty]) => ({ key, qty }));
  const parts = paidOff.filter((key) => !key.startsWith('due:'));
  return { ts, printed: { billAt, units: [...named, ...others], gone: [], paidOff: parts }, due: [] };
}

/** The lines were counted as printed, although they are due. */
const uncounted = (record: KitchenRecord, lines: readonly OrderLine[]): KitchenRecord => ({
  ...parted({ ...record, due: [] }, { paid: unitsOf(lines), since: Number.POSITIVE_INFINITY }).left,
  due: record.due,
});

/** One record an order, from what both told of it. */
export function joinEarlierRecords(
  prints: Readonly<Record<string, KitchenRecord>>,
  notes: Readonly<Record<string, EarlierNote[]>>,
): Record<string, KitchenRecord> {
  const records = { ...prints };
  const change = (orderId: string, next: (record: KitchenRecord) => KitchenRecord) => {
    records[orderId] = next(records[orderId] ?? { ts: 0, due: [] });
  };
  for (const [orderId, all] of Object.entries(notes))
    for (const { key, by, at, lines, isClosed, isSent, isCounted, countedOn = [] } of all) {
      const note: DueNote = { key, by: isClosed ? 'closed' : isSent ? 'print' : by, at, lines };
      change(orderId, (record) => {
        const next = isCounted || countedOn.includes(orderId) ? uncounted(record, lines) : record;
        return { ...withNote(next, note), ts: Math.max(next.ts, at) };
      });
      for (const other of countedOn)
        if (other !== orderId && records[other])
          change(other, (record) => withNote(uncounted(record, lines), { key, by: 'unclear', at, lines }));
    }
  return records;
}

/** A record as it lies on the disk. For a while, it had the counts of dishes in it. */
export function readRecord(value: unknown): KitchenRecord | undefined {
  if (!isRecord(value) || !Number.isFinite(value.ts) || !Array.isArray(value.due) || !value.due.every(isNote)) return;
  const { leaving = [], printed: print } = value;
  if (!Array.isArray(leaving) || !leaving.every((part) => isRecord(part) && areRecords(part.paid))) return;
  const record = value as unknown as KitchenRecord;
  if (print === undefined) return record;
  if (!isRecord(print)) return;
  if (isRecord(print.lines)) {
    const { printed: units } = recordByCounts({ ...print, ts: record.ts } as unknown as EarlierPrint);
    return { ...record, ...(units && { printed: units }) };
  }
  return areRecords(print.units) && areRecords(print.gone) && Array.isArray(print.paidOff) ? record : undefined;
}

/** Hands over what there is, and leaves none of it behind, in one step. */
export function takeOverEarlierRecords(take: (orderId: string, record: KitchenRecord) => void): void {
  const notes = Object.fromEntries(due.names().map((orderId) => [orderId, due.current(orderId) ?? []]));
  const prints = { ...byName.current(), ...printed.current() };
  if (!Object.keys({ ...notes, ...prints }).length) return;
  const records = joinEarlierRecords(prints, notes);
  for (const { orderId, ...part } of leaving.current())
    if (records[orderId]) records[orderId] = withLeaving(records[orderId], part);
  void inOneStep(() => {
    for (const [orderId, record] of Object.entries(records)) take(orderId, record);
    for (const table of [byName, printed]) void table.change(() => ({}));
    void leaving.change(() => []);
    for (const orderId of Object.keys(notes)) void due.change(orderId, () => null);
  });
}
