import { now } from '../platform/clock.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../session/api.ts';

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

async function readBacklog(): Promise<StampedEvent[]> {
  try {
    const stored = JSON.parse((await storage.get(BACKLOG_KEY)) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

/** Sends what waits and then this, in order; what fails waits on. */
async function send(event?: StampedEvent): Promise<void> {
  const waiting = await readBacklog();
  if (!waiting.length && !event) return;
  const failed: StampedEvent[] = [];
  for (const each of event ? [...waiting, event] : waiting) await post(each).catch(() => void failed.push(each));
  if (waiting.length || failed.length)
    await storage.set(BACKLOG_KEY, JSON.stringify(failed.slice(-MOST_WAITING))).catch(() => {});
}

let sending = Promise.resolve();

/** One at a time, since each reads and rewrites the backlog. */
function inTurn(event?: StampedEvent): Promise<void> {
  sending = sending.then(() => send(event)).catch(() => {});
  return sending;
}

/** Reports an event without making anybody wait. What cannot be sent waits on the device, up to 50 events. */
export function reportTimTxEvent(event: TerminalTxEvent): void {
  void inTurn({ ...event, at: new Date(now()).toISOString() });
}

export const flushTimTxEventBacklog = (): Promise<void> => inTurn();
