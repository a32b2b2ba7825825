import { now } from '../../platform/clock.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { inOneStep, storedTable } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { aggregate, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { KitchenRun } from './kitchenRun.ts';
import { type LeavingPart, leavingParts, withoutPart } from './leavingParts.ts';
import {
  type LineCounts,
  type Lines,
  linesExcept,
  linesPaidOff,
  linesPlus,
  moreOf,
  type PaidUnits,
  sumLines,
  unitsWithin,
  unprintedAgainst,
  withoutNames,
} from './printedUnits.ts';

/*
 * What this register has printed for the kitchen, order by order. Other registers keep their own. It is noted only in a run
 * of the order, and whoever reads here to print does both in one.
 */

export interface KitchenPrintSnapshot {
  /** The last change. */
  ts: number;
  /** When the order's lines were read that the snapshot was last set to as a whole; `ts` where it is missing. */
  billAt?: number;
  lines: LineCounts;
  /** The same units by the ids of their lines, as far as these were known. */
  ids?: LineCounts;
  /** As what they were printed, by the same ids. */
  keys?: Readonly<Record<string, string>>;
  /** The parts of a split bill that are taken off already, by the keys of their settlements. */
  paidOff?: string[];
}

type Snapshots = Record<string, KitchenPrintSnapshot>;

const KEPT_MS = 259200000;
const MOST_KEPT = 300;
const MOST_PAID_OFF = 20;
/** Begins the keys of lines that were only counted by mistake. */
export const UNCOUNTED = 'due:';

const readSnapshot = (value: unknown) =>
  isRecord(value) && Number.isFinite(value.ts) && isRecord(value.lines)
    ? (value as unknown as KitchenPrintSnapshot)
    : undefined;
const stored = storedTable('kitchen_record_v2', readSnapshot);
/** Where registers kept it that knew dishes by their names. */
const byName = storedTable('kitchen-printed-v1', readSnapshot);

let reading: Promise<unknown> | undefined;
let isRead = false;

/** Reads the disk once for all. While it cannot be read, what this run has printed goes on. */
async function snapshots(): Promise<Snapshots> {
  reading ??= Promise.all([leavingParts.read(), byName.read(), stored.read()]).then(
    ([parts, earlier]) => {
      isRead = true;
      if (Object.keys(earlier).length)
        void inOneStep(() => {
          void stored.change((all) => ({ ...earlier, ...all }));
          void byName.change(() => ({}));
        });
      // The register ended before it could take these off.
      for (const part of parts) void takePartOff(part);
    },
    () => {
      reading = undefined;
    },
  );
  if (!isRead) await reading;
  return stored.current();
}

/** Waits until what earlier runs have printed is known. */
export const recordIsKnown = (): Promise<void> =>
  surely(async () => {
    await snapshots();
    if (!isRead) throw new Error('the record cannot be read');
  });

function pruned(all: Snapshots): Snapshots {
  const kept = Object.entries(all).filter(([, { ts }]) => now() - ts < KEPT_MS);
  if (kept.length <= MOST_KEPT) return Object.fromEntries(kept);
  return Object.fromEntries(kept.sort(([, a], [, b]) => b.ts - a.ts).slice(0, MOST_KEPT));
}

/** Begins its write at once when the snapshots are known: a change made beside it reaches the disk in the same step. */
const change = async (orderId: string, next: (before: KitchenPrintSnapshot | undefined) => KitchenPrintSnapshot) => {
  if (!orderId) return;
  if (!isRead) await snapshots();
  await stored.change((all) => pruned({ ...all, [orderId]: next(all[orderId]) }));
};

const billTime = ({ billAt, ts }: KitchenPrintSnapshot): number =>
  typeof billAt === 'number' && Number.isFinite(billAt) ? billAt : ts;

const paidOffOf = (snapshot: KitchenPrintSnapshot | undefined): Pick<KitchenPrintSnapshot, 'paidOff'> =>
  snapshot?.paidOff?.length ? { paidOff: snapshot.paidOff } : {};

/** What the kitchen reads of each line now, where it was printed anew; else what it has read before. */
const keysOf = (printed: Lines, before: KitchenPrintSnapshot | undefined): Record<string, string> => ({
  ...before?.keys,
  ...Object.fromEntries((printed ?? []).flatMap((line) => (line.id ? [[line.id, lineKey(line)]] : []))),
});

const idOf = ({ id }: OrderLine): string | undefined => id;

/** What is printed of an order by lines that were read at that time. A record by lines that were read later knows of more. */
function recordBy(
  readAt: number,
  lines: LineCounts,
  before: KitchenPrintSnapshot | undefined,
): Pick<KitchenPrintSnapshot, 'billAt' | 'lines'> {
  const isLate = before && billTime(before) > readAt;
  return isLate ? { billAt: billTime(before), lines: moreOf(before.lines, lines) } : { billAt: readAt, lines };
}

/** The printed units of an order, or null when this register never printed it. */
export const getPrintedSnapshot = async (orderId: string): Promise<LineCounts | null> =>
  (await snapshots())[orderId]?.lines ?? null;

/** Whether lines of the order were paid apart or went to another table, by this key or by any: its first course may have gone with them. */
export const havePartsLeft = async (orderId: string, by?: string): Promise<boolean> =>
  !!(await snapshots())[orderId]?.paidOff?.some((key) => (by ? key === by : !key.startsWith(UNCOUNTED)));

export const hasAnyPrintedSnapshot = async (): Promise<boolean> => Object.keys(await snapshots()).length > 0;

/** `updatedAt` of each order as it was last followed. */
const newest = new Map<string, string>();

/**
 * Whatever has left an order takes its units along: paid apart or moved at any register. What comes later is new then, also
 * where it is the same dish. An older state tells nothing, however late it is heard of.
 */
export async function followOrder(run: KitchenRun, { items, updatedAt }: OrderRecord, readAt = now()): Promise<void> {
  if (!items || !updatedAt || updatedAt < (newest.get(run) ?? '')) return;
  newest.delete(run);
  newest.set(run, updatedAt);
  for (const [orderId] of newest) if (newest.size > MOST_KEPT) newest.delete(orderId);
  const before = (await snapshots())[run];
  if (!before) return;
  const lines = unitsWithin(withoutNames(before.lines, items), items);
  const ids = unitsWithin(before.ids ?? {}, items, idOf);
  if (JSON.stringify([lines, ids]) !== JSON.stringify([before.lines, before.ids ?? {}]))
    await change(run, () => ({ ...before, ts: now(), billAt: Math.max(billTime(before), readAt), lines, ids }));
}

/** The orders, other than this one, of which the kitchen has got lines that are on this one now. */
export const ordersLeftFor = async ({ id: orderId, items }: OrderRecord): Promise<string[]> =>
  Object.entries(await snapshots()).flatMap(([from, { ids = {} }]) =>
    from !== orderId && items?.some(({ id }) => id && ids[id]) ? from : [],
  );

/** Lines went to another table at another register: what the kitchen has got of them goes along. */
export async function takePrintedAlong(source: KitchenRun, target: KitchenRun, { items }: OrderRecord): Promise<void> {
  const { lines, ids = {}, ...before } = (await snapshots())[source] ?? { ts: now(), lines: {} };
  const isKnown = (id = '') => !!stored.current()[target]?.ids?.[id];
  const moved = (items ?? []).flatMap((line) => {
    const quantity = Math.min(ids[line.id ?? ''] ?? 0, line.quantity || 1);
    return quantity > 0 && !isKnown(line.id) ? { ...line, quantity } : [];
  });
  const left = Object.fromEntries(Object.entries(ids).filter(([id]) => !items?.some((line) => line.id === id)));
  const paid = Object.entries(aggregate(moved)).map(([key, qty]) => ({ key, qty }));
  // Without waiting in between: the disk never has them under neither order, nor under both.
  await Promise.all([
    change(source, () => ({ ...before, ts: now(), lines: linesPaidOff(lines, paid).lines, ids: left })),
    markSubsetPrinted(target, moved, items),
  ]);
}

/** What the kitchen has got of each line of the order, by the ids of the lines. */
export async function printedById(orderId: string): Promise<Readonly<Record<string, PaidUnits>>> {
  const { keys = {}, ids = {} } = (await snapshots())[orderId] ?? {};
  return Object.fromEntries(
    Object.entries(keys).flatMap(([id, key]) => (ids[id] ? [[id, { key, qty: ids[id] }]] : [])),
  );
}

/** The lines that the kitchen does not have yet. Without a snapshot, those count as printed that the caller names. */
export const computeUnprintedItems = async (orderId: string, lines: Lines, printedOtherwise?: Lines) =>
  unprintedAgainst((await getPrintedSnapshot(orderId)) ?? aggregate(printedOtherwise), lines);

/** Notes these lines as all that the kitchen has of the order. `readAt` is when they were read from the service. */
export const markItemsPrinted = (run: KitchenRun, lines: Lines, readAt = now()): Promise<void> =>
  change(run, (before) => ({
    ts: now(),
    ...recordBy(readAt, aggregate(lines), before),
    ids: aggregate(lines, idOf),
    keys: keysOf(lines, undefined),
    ...paidOffOf(before),
  }));

/** The same without some of them; what was noted of these before stays. */
export const markItemsPrintedExcept = (run: KitchenRun, lines: Lines, excepted: Lines, readAt = now()): Promise<void> =>
  change(run, (before) => ({
    ts: now(),
    ...recordBy(readAt, linesExcept(lines, excepted, before?.lines), before),
    ids: linesExcept(lines, excepted, before?.ids, idOf),
    keys: keysOf(unprintedAgainst(aggregate(excepted), lines), before),
    ...paidOffOf(before),
  }));

/** Adds lines that were printed, up to what the order holds of them. `base` is what a new snapshot begins with. */
export const markSubsetPrinted = (run: KitchenRun, printed: Lines, cap: Lines, base?: Lines): Promise<void> =>
  change(run, (before) => ({
    ts: now(),
    billAt: before ? billTime(before) : now(),
    lines: linesPlus(before?.lines ?? aggregate(base), printed, cap),
    ids: linesPlus(before?.ids ?? aggregate(base, idOf), printed, cap, idOf),
    keys: keysOf([...(before ? [] : (base ?? [])), ...(printed ?? [])], before),
    ...paidOffOf(before),
  }));

type PaidOffOutcome = 'nothing' | 'no_snapshot' | 'already' | 'rebased' | 'reduced';

/** What becomes of the snapshots when a part leaves its ticket. */
function paidOff(
  all: Snapshots,
  { orderId, paid, key, since, childOrderId }: LeavingPart,
): [PaidOffOutcome, Snapshots] {
  const before = all[orderId];
  if (!before) return ['no_snapshot', all];
  if (key && before.paidOff?.includes(key)) return ['already', all];
  const settled = key
    ? { paidOff: [...(before.paidOff ?? []).filter((each) => each !== key), key].slice(-MOST_PAID_OFF) }
    : paidOffOf(before);
  // Its lines were read without the part already.
  if (billTime(before) > since) return ['rebased', { ...all, [orderId]: { ...before, ...settled } }];
  const { lines, credited } = linesPaidOff(before.lines, paid);
  const next = { ...all, [orderId]: { ...before, ts: now(), billAt: billTime(before), lines, ...settled } };
  if (!childOrderId || childOrderId === orderId || !Object.keys(credited).length) return ['reduced', next];
  const child = all[childOrderId];
  const childLines = sumLines(child?.lines, credited);
  return ['reduced', { ...next, [childOrderId]: { ts: now(), billAt: now(), lines: childLines, ...paidOffOf(child) } }];
}

/** In one step on the disk: the part is either still to be taken off, or it is off. */
async function takePartOff(part: LeavingPart): Promise<PaidOffOutcome> {
  const [outcome] = paidOff(stored.current(), part);
  await Promise.all([
    (outcome === 'rebased' || outcome === 'reduced') && stored.change((all) => pruned(paidOff(all, part)[1])),
    leavingParts.current().length && leavingParts.change((parts) => withoutPart(parts, part)),
  ]);
  return outcome;
}

/** Moves the printed units of a part that was paid apart from its ticket to the part's own order. */
export async function markSplitPaidOff(
  run: KitchenRun,
  paid: readonly PaidUnits[] | null | undefined,
  split: Pick<LeavingPart, 'key' | 'since'> & { childOrderId: KitchenRun | null },
): Promise<PaidOffOutcome> {
  if (!run || !paid?.length) return 'nothing';
  await snapshots();
  return takePartOff({ ...split, orderId: run, paid });
}
