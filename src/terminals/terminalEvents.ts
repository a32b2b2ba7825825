import { now } from '../platform/clock.ts';
import { parsedJson } from '../platform/outsideData.ts';
import { storage } from '../platform/storage.ts';
import { insist } from '../platform/surely.ts';
import { api } from '../service/api.ts';

/** A money event at a till that the back office has to see. */
export interface TerminalTxEvent {
  type: string;
  source: 'POS_PAYMENT' | 'POS_REFUND';
  amountCents: number;
  currency: 'CHF';
  terminalRef?: string | null;
  authCode?: string | null;
  cardBrand?: string | null;
  cardLast4?: string | null;
  note?: string | null;
}

type StampedEvent = TerminalTxEvent & { at: string };

const BACKLOG_KEY = 'tim_tx_event_backlog_v1';
const MOST_WAITING = 50;

const post = (event: StampedEvent) => api.post('/pos/wordline/tx-event', event);

/** Rejects when the storage cannot be read: writing after that would wipe out what waits there. */
async function readBacklog(): Promise<StampedEvent[]> {
  const stored = parsedJson(await insist(() => storage.get(BACKLOG_KEY)));
  return Array.isArray(stored) ? stored : [];
}

let changing = Promise.resolve();

/** One change after the other; the answer rejects when it did not reach the disk. */
function changeBacklog(change: (waiting: StampedEvent[]) => StampedEvent[]): Promise<void> {
  const changed = changing.then(async () => {
    const waiting = JSON.stringify(change(await readBacklog()).slice(-MOST_WAITING));
    await insist(() => storage.set(BACKLOG_KEY, waiting));
  });
  changing = changed.catch(() => {});
  return changed;
}

/** Two legs of one payment may report the very same, so only one of them goes. */
function withoutOne(waiting: StampedEvent[], sent: StampedEvent): StampedEvent[] {
  const place = waiting.findIndex((each) => JSON.stringify(each) === JSON.stringify(sent));
  return place < 0 ? waiting : waiting.toSpliced(place, 1);
}

async function sendWaiting(): Promise<void> {
  await changing;
  for (const event of await readBacklog()) {
    const sent = await post(event).then(
      () => true,
      () => false,
    );
    if (sent) await changeBacklog((waiting) => withoutOne(waiting, event));
  }
}

let sending = Promise.resolve();
let next: Promise<void> | undefined;

/** Sends what waits, the oldest first; what fails waits on. Never fails. */
export function flushTimTxEventBacklog(): Promise<void> {
  next ??= sending = sending.then(() => {
    next = undefined;
    return sendWaiting().catch(() => {});
  });
  return next;
}

/** Reports an event without making anybody wait. It is on the device until it is sent, with up to 49 others. */
export function reportTimTxEvent(event: TerminalTxEvent): void {
  const stamped = { ...event, at: new Date(now()).toISOString() };
  changeBacklog((waiting) => [...waiting, stamped])
    .then(flushTimTxEventBacklog, () => post(stamped))
    .catch(() => {});
}
