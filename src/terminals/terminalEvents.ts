import { now } from '../platform/clock.ts';
import { isRecord } from '../platform/outsideData.ts';
import { storedList } from '../platform/storedValues.ts';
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

const MOST_WAITING = 50;

const post = (event: StampedEvent) => api.post('/pos/wordline/tx-event', event);

/** What the service does not know yet; it takes any record. */
const backlog = storedList('tim_tx_event_backlog_v1', (value) =>
  isRecord(value) ? (value as unknown as StampedEvent) : undefined,
);

/** Two legs of one payment may report the very same, so only one of them goes. */
function withoutOne(waiting: StampedEvent[], sent: StampedEvent): StampedEvent[] {
  const place = waiting.findIndex((each) => JSON.stringify(each) === JSON.stringify(sent));
  return place < 0 ? waiting : waiting.toSpliced(place, 1);
}

async function sendWaiting(): Promise<void> {
  for (const event of await backlog.read().catch(backlog.current)) {
    const sent = await post(event).then(
      () => true,
      () => false,
    );
    if (sent) await backlog.change((waiting) => withoutOne(waiting, event));
  }
}

let sending = Promise.resolve();
let next: Promise<void> | undefined;

/** Sends what waits, the oldest first; what fails waits on. Never fails. */
export function flushTimTxEventBacklog(): Promise<void> {
  next ??= sending = sending.then(() => {
    next = undefined;
    return sendWaiting();
  });
  return next;
}

/**
 * Reports a money event to the back office, without making anybody wait: of any card terminal, not only of the one that
 * gave this its name, and also of cash. It is on the device until it is sent, with up to 49 others.
 */
export function reportTimTxEvent(event: TerminalTxEvent): void {
  const stamped = { ...event, at: new Date(now()).toISOString() };
  void backlog.change((waiting) => [...waiting, stamped].slice(-MOST_WAITING)).then(flushTimTxEventBacklog);
}
