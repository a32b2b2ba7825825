import { now } from '../../platform/clock.ts';
import { storedRecords } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { readEarlierRecords, readRecord, takeOverEarlierRecords } from './earlierRecords.ts';
import {
  type DishUnits,
  joined,
  type KitchenRecord,
  type LeavingPart,
  parted,
  unitsOf,
  withLeaving,
  withMorePrinted,
  withNote,
  withoutLines,
  withPartLeft,
} from './kitchenRecord.ts';
import type { Lines } from './printedUnits.ts';

/* The home of the kitchen's records, one an order. Other registers keep their own. */

const KEPT_MS = 259200000;
const MOST_KEPT = 300;

const records = storedRecords('kitchen_record_v3:', readRecord);

let isRead = false;
const NONE: KitchenRecord = { ts: 0, due: [] };

/** The orders that writes have made in this run, by the keys of the writes: an order has one record under either. */
const renamed = new Map<string, string>();
export const nameOf = (orderId: string): string => renamed.get(orderId) ?? orderId;

/** As far as this run knows: complete once `recordsAreKnown`. */
export const recordOf = (orderId: string): KitchenRecord => records.current(nameOf(orderId)) ?? NONE;

export const recordedOrders = (): string[] => records.names();

/** What an order lists on lines of which its record tells nothing: they may have come from another order. */
export function unknownUnits(orderId: string, items: Lines): DishUnits[] {
  const known = new Set(recordOf(orderId).printed?.units.map(({ id }) => id));
  return unitsOf(items).filter(({ id }) => id && !known.has(id));
}

/** Too old and too many ones are forgotten. */
function forgetOld(): void {
  const newestFirst = records.names().sort((a, b) => recordOf(b).ts - recordOf(a).ts);
  for (const [at, orderId] of newestFirst.entries())
    if (at >= MOST_KEPT || now() - recordOf(orderId).ts >= KEPT_MS) void records.change(orderId, () => null);
}

/**
 * Changes the record of an order, and answers whether it is on disk. What is changed beside it, without waiting in between,
 * reaches the disk in the same step.
 */
export function changeRecord(orderId: string, next: (record: KitchenRecord) => KitchenRecord): Promise<boolean> {
  if (isRead && next(recordOf(orderId)) === recordOf(orderId)) return Promise.resolve(true);
  const name = nameOf(orderId);
  const isNew = !records.current(name);
  const isWritten = records.change(name, (before) => {
    const record = next(before ?? NONE);
    if (record === before) return before;
    return record.printed || record.due.length || record.leaving ? { ...record, ts: now() } : null;
  });
  if (isNew) forgetOld();
  return isWritten;
}

/** A write has made an order: what was recorded under its key goes on under the order's id. */
export function renameRecord(writeKey: string, orderId: string): Promise<unknown> {
  const { printed, due } = recordOf(writeKey);
  if (nameOf(writeKey) === orderId || (!printed && !due.length)) return Promise.resolve();
  // Without waiting in between: the disk never has it under neither name, nor under both.
  const isGone = records.change(nameOf(writeKey), () => null);
  renamed.set(writeKey, orderId);
  const withBoth = (record: KitchenRecord): KitchenRecord => ({
    ...(printed && { printed }),
    ...due.reduce(withNote, record),
    isOwn: true,
  });
  return Promise.all([isGone, changeRecord(orderId, withBoth)]);
}

/** Of what is due of dishes at the order that they have come to. */
export const alongKey = (key: string | null): string => `along:${key ?? ''}`;

/**
 * Lines have left their order: what the kitchen has got of them goes along, and so does what it still has to get. In one step
 * on the disk, they are either still to be taken off the record, or off. `isListed`: the order will list them for a while.
 */
export function takePartOff(orderId: string, part: LeavingPart, isListed = false): Promise<unknown> {
  const { key, childOrderId: to, haveMoved } = part;
  // Nobody can tell yet what they take along.
  if (!isRead && key) return changeRecord(orderId, (record) => withLeaving(record, part));
  const { printed } = recordOf(orderId);
  const open = key && printed?.paidOff.includes(key) ? { ...part, paid: [] } : part;
  const at = now();
  const { share } = parted(recordOf(orderId), open);
  const take = (record: KitchenRecord): KitchenRecord => {
    const { left } = parted(record, open);
    if (!isListed) return withPartLeft(left, key);
    // Somebody brings out what was due: so the order has got it.
    return record.printed
      ? withMorePrinted({ ...record, due: left.due }, share.due, null, at)
      : { ...record, due: left.due };
  };
  const asThere = <Named extends { id?: string | undefined }>({ id, ...rest }: Named) => ({
    ...rest,
    ...(haveMoved && { id }),
  });
  const join = (record: KitchenRecord): KitchenRecord => {
    let next = isListed ? record : joined(record, share.printed.map(asThere), at);
    for (const note of share.unclear) {
      const lines = note.lines.map(asThere);
      const known = next.due.find(({ key: own }) => own === note.key);
      // The write has made this very order: on the other one somebody else has ordered and printed them.
      if (known && known.by !== 'unclear') next = joined(next, unitsOf(lines), at);
      else next = withNote(next, { ...note, lines: [...(known?.lines ?? []), ...lines] });
    }
    if (!share.due.length) return next;
    const waiting = record.due.find((note) => note.key === alongKey(key))?.lines ?? [];
    const come = share.due.map(asThere);
    const known = withoutLines(next, come, ({ by }) => by === 'unclear');
    return withNote(known, { key: alongKey(key), by: 'print', at, lines: [...waiting, ...come] });
  };
  return Promise.all([changeRecord(orderId, take), to && to !== orderId && changeRecord(to, join)]);
}

let reading: Promise<void> | undefined;

function read(): Promise<void> {
  reading ??= Promise.all([records.read(), readEarlierRecords()])
    .then(() => {
      takeOverEarlierRecords((orderId, earlier) =>
        records.change(orderId, (own) => ({ ...earlier, ...own, due: [...earlier.due, ...(own?.due ?? [])] })),
      );
      isRead = true;
      // The register ended before it could take these off.
      for (const orderId of recordedOrders())
        for (const part of recordOf(orderId).leaving ?? []) void takePartOff(orderId, part);
    })
    .catch((error) => {
      reading = undefined;
      throw error;
    });
  return reading;
}

/** Waits until all that an earlier run left is known: nothing prints while the storage cannot be read, either. */
export const recordsAreKnown = (): Promise<void> => surely(read);

/** The same, but while the disk cannot be read, it goes on with what this run knows. */
export const readRecords = async (): Promise<void> => {
  if (!isRead) await read().catch(() => {});
};
