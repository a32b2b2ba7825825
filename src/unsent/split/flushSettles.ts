import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { isOfTheMoment, isRefused, isSilence, statusOf } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import {
  interpretSplitUpdate,
  notOff,
  type SplitOutcome,
  type SplitUpdateBody,
  splitUpdateHeaders,
  splitUpdatePath,
} from '../../service/orders/split/splitUpdate.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import {
  concludeSplitSettle,
  currentSplitLocationId,
  dropPendingSplitSettle,
  onPendingSplitSettle,
  type PendingSplitSettle,
  readPendingSplitSettles,
} from './pendingSettles.ts';
import { noteReducedTicket } from './reducedTickets.ts';
import { refusalNotice, type SplitNotice, showSplitNotices, tellOverpaidPart } from './splitNotices.ts';

/** What became of the parts that had to come off their tickets. */
export interface FlushedSettles {
  /** Those with a clear answer, whatever it says. */
  done: PendingSplitSettle[];
  left: PendingSplitSettle[];
  refused: { entry: PendingSplitSettle; reason: string }[];
  /** How many of those left belong to another location. */
  otherLocation: number;
}

/** Keys of the parts that are being paid at this moment: nobody else takes them off their ticket. */
const inPayment = new Set<string>();

export const holdSplitSettle = (splitKey: string): unknown => inPayment.add(splitKey);
export const releaseSplitSettle = (splitKey: string): unknown => inPayment.delete(splitKey);

/** The queue first sends the part's sale, and then takes the part off itself. */
const isOnItsWay = ({ body: { splitKey } }: PendingSplitSettle): boolean =>
  !!splitKey &&
  (inPayment.has(splitKey) ||
    useOfflineQueueStore.getState().queue.some(({ id, data }) => [id, fieldsOf(data).splitKey].includes(splitKey)));

/** The part with the sale that paid it; null when the register ended before that was booked. */
async function withSale(entry: PendingSplitSettle): Promise<PendingSplitSettle | null> {
  const { splitKey } = entry.body;
  // What the service refused was paid all the same: the money is in the drawer.
  const isPaid = !entry.unbooked || useOfflineQueueStore.getState().failed.some(({ id }) => id === splitKey);
  if (isPaid || !splitKey) return entry;
  try {
    const path = `/pos/orders/${encodeURIComponent(splitKey)}`;
    const { data } = await api.get<OrderRecord | null>(path);
    return { ...entry, body: { ...entry.body, childOrderId: data?.id || splitKey } };
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

/**
 * Under the key of an earlier try the service tells again what it has done. One that refuses a known key is asked under another
 * one: it knows the part by its `splitKey`.
 */
async function takeOff({ orderId, body }: PendingSplitSettle): Promise<SplitOutcome> {
  const ask = (headers: Record<string, string>) =>
    api.put(splitUpdatePath(orderId), body, { headers, offlineReplay: true });
  try {
    const { data } = await ask(splitUpdateHeaders(body)).catch((error) => {
      if (!isRefused(error) || isOfTheMoment(error) || statusOf(error) === 404) throw error;
      return ask({});
    });
    noteReducedTicket(orderId, data);
    return interpretSplitUpdate(data, []);
  } catch (error) {
    if (statusOf(error) === 404) return notOff('not_applied', 'order_not_found');
    throw error;
  }
}

async function flush(): Promise<FlushedSettles> {
  await useOfflineQueueStore.getState().load();
  const flushed: FlushedSettles = { done: [], left: [], refused: [], otherLocation: 0 };
  const here = currentSplitLocationId();
  for (const entry of await readPendingSplitSettles()) {
    if (entry.locationId && entry.locationId !== here) {
      flushed.otherLocation += 1;
      continue;
    }
    if (isOnItsWay(entry)) continue;
    try {
      const paid = await withSale(entry);
      if (!paid) {
        await dropPendingSplitSettle(entry);
        continue;
      }
      const outcome = await takeOff(paid);
      await tellOverpaidPart(paid.body, outcome, paid.orderLabel);
      await concludeSplitSettle(paid, outcome);
      flushed.done.push(entry);
      if (!outcome.ok) flushed.refused.push({ entry, reason: outcome.reason });
    } catch (error) {
      // Without network each further one would only make somebody wait.
      if (isSilence(error)) break;
      console.warn('[splitSettle] Kürzung bleibt ausstehend:', entry.orderId, messageOf(error));
    }
  }
  return { ...flushed, left: await readPendingSplitSettles() };
}

/** The offline queue has taken a part off its ticket. */
export async function followReplayedSplit({ url, data }: OfflineQueueEntry, answer: unknown): Promise<void> {
  if (!url.endsWith('/split-update')) return;
  const body = data as SplitUpdateBody;
  const settles = await readPendingSplitSettles().catch(() => []);
  const label = settles.find(({ body: { splitKey } }) => splitKey === body.splitKey)?.orderLabel;
  await tellOverpaidPart(body, interpretSplitUpdate(answer, []), label);
}

let last: Promise<unknown> = Promise.resolve();

/** Takes the parts that wait off their tickets, one run after the other. Fails when nobody can tell which wait. */
export function flushPendingSplitSettles(): Promise<FlushedSettles> {
  const run = last.then(flush);
  last = run.catch(() => {});
  return run;
}

/** What a run has to tell, but of the ticket that somebody is about to open. */
export const flushNotices = ({ refused }: FlushedSettles, openedId?: string): SplitNotice[] =>
  refused
    .filter(({ entry }) => entry.orderId !== openedId)
    .map(({ entry, reason }) => refusalNotice({ ...entry, reason }));

/** Takes off what an earlier run of the register left, and says what staff have to know. Never fails. */
export async function flushPendingSplitSettlesAtStart(keepsRefusals: () => boolean) {
  try {
    const flushed = await flushPendingSplitSettles();
    showSplitNotices(flushNotices(flushed), keepsRefusals);
    const { done, left, refused } = flushed;
    return { done: done.length, left: left.length, refused: refused.length };
  } catch (error) {
    console.warn('[splitSettle] Ausstehende Kürzungen nicht nachgeholt:', messageOf(error));
    return { done: 0, left: 0, refused: 0 };
  }
}

const FIRST_WAIT_MS = 2000;
const LONGEST_WAIT_MS = 60_000;

/**
 * Does so now, and again as long as a part waits: until it is off, others could charge it again. The waits grow, and begin
 * anew with each further part and each sale that leaves the offline queue.
 */
export function keepSplitBillsSettled(keepsRefusals: () => boolean): Stop {
  let isOver = false;
  let stopTimer = () => {};
  const tryAfter = (ms: number) => {
    stopTimer();
    stopTimer = after(ms, async () => {
      const { left } = await flushPendingSplitSettlesAtStart(keepsRefusals);
      if (left && !isOver) tryAfter(Math.min(2 * (ms || FIRST_WAIT_MS), LONGEST_WAIT_MS));
    });
  };
  tryAfter(0);
  const stops = [
    onPendingSplitSettle(() => tryAfter(FIRST_WAIT_MS)),
    useOfflineQueueStore.subscribe(({ queue }, { queue: before }) => {
      if (queue.length < before.length) tryAfter(0);
    }),
  ];
  return () => {
    isOver = true;
    stopTimer();
    for (const stop of stops) stop();
  };
}
