import { now } from '../../platform/clock.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedTable } from '../../platform/storedValues.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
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
  unprintedAgainst,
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
  /** The parts of a split bill that are taken off already, by the keys of their settlements. */
  paidOff?: string[];
}

type Snapshots = Record<string, KitchenPrintSnapshot>;

const KEPT_MS = 259200000;
const MOST_KEPT = 300;
const MOST_PAID_OFF = 20;
/** Begins the keys of lines that were only counted by mistake. */
export const UNCOUNTED = 'due:';

const stored = storedTable('kitchen-printed-v1', (value) =>
  isRecord(value) && Number.isFinite(value.ts) && isRecord(value.lines)
    ? (value as unknown as KitchenPrintSnapshot)
    : undefined,
);

let reading: Promise<unknown> | undefined;
let isRead = false;

/** Reads the disk once for all. While it cannot be read, what this run has printed goes on. */
async function snapshots(): Promise<Snapshots> {
  reading ??= Promise.all([leavingParts.read(), stored.read()]).then(
    ([parts]) => {
      isRead = true;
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

/** The lines that the kitchen does not have yet. Without a snapshot, those count as printed that the caller names. */
export const computeUnprintedItems = async (orderId: string, lines: Lines, printedOtherwise?: Lines) =>
  unprintedAgainst((await getPrintedSnapshot(orderId)) ?? aggregate(printedOtherwise), lines);

/** Notes these lines as all that the kitchen has of the order. `readAt` is when they were read from the service. */
export const markItemsPrinted = (run: KitchenRun, lines: Lines, readAt = now()): Promise<void> =>
  change(run, (before) => ({
    ts: now(),
    ...recordBy(readAt, aggregate(lines), before),
    ...paidOffOf(before),
  }));

/** The same without some of them; what was noted of these before stays. */
export const markItemsPrintedExcept = (run: KitchenRun, lines: Lines, excepted: Lines, readAt = now()): Promise<void> =>
  change(run, (before) => ({
    ts: now(),
    ...recordBy(readAt, linesExcept(lines, excepted, before?.lines), before),
    ...paidOffOf(before),
  }));

/** Adds lines that were printed, up to what the order holds of them. `base` is what a new snapshot begins with. */
export const markSubsetPrinted = (run: KitchenRun, printed: Lines, cap: Lines, base?: Lines): Promise<void> =>
  change(run, (before) => ({
    ts: now(),
    billAt: before ? billTime(before) : now(),
    lines: linesPlus(before?.lines ?? aggregate(base), printed, cap),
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
  const next = { ...all, [orderId]: { ts: now(), billAt: billTime(before), lines, ...settled } };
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
