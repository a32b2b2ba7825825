import { messageOf } from '../../platform/errorMessage.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { OrderCancelledEvent } from '../../service/realtime.ts';
import { type CancelBonSteps, createCancelBons } from './cancelBons.ts';
import { type CustomerCancelEntry, noticeView } from './cancelNotice.ts';
import {
  type HeardVia,
  isCustomerCancel,
  isStaleForFallback,
  isWaitingOrder,
  newerOrder,
  pruneReported,
} from './cancelRules.ts';

/*
 * Finds the orders that their customers have cancelled, among all that the register hears of, and tells staff of each once:
 * also after a restart, and whichever way the news took.
 */

export const WAITING_MAX = 500;
export const WAITING_TRIM_TO = 400;
export const IGNORED_MAX = 2000;
/** The popup of the cancelled order goes first, and takes the alarm with it. */
export const OVERLAY_SETTLE_MS = 600;

export interface CustomerCancelSteps extends CancelBonSteps {
  /** When each order was announced, by id. May reject. */
  loadReported: () => Promise<Record<string, number>>;
  saveReported: (reported: Record<string, number>) => Promise<void>;
  /** Takes an order out of the incoming-order popup, and tells where it was. */
  removeFromOverlay: (orderId: string) => 'current' | 'queued' | 'none';
  hasPendingOverlay: () => boolean;
  stopAlarm: () => void;
  startAlarm: () => void;
  playTone: () => void;
  pushNotice: (entry: CustomerCancelEntry) => void;
  /** Nobody cooks anything more of the order. */
  forgetDue: (orderId: string) => void;
  now: () => number;
  sleep: (ms: number) => Promise<void>;
}

export interface Handled {
  /** Whether staff were told now. */
  notify: boolean;
  reason: string;
}

export interface CustomerCancelEngine {
  /** Looks at an order that the register heard of. Null when there is nothing to do. Never fails. */
  observe: (order: OrderRecord, via: HeardVia, event?: OrderCancelledEvent) => Promise<Handled> | null;
  /** Prints the failed cancellation bons of an order again. */
  retryPrint: (orderId: string) => Promise<void>;
  /** Somebody has read how it went with the bons of an order. */
  acknowledge: (orderId: string) => void;
  /** Forgets what it holds in memory, except what was announced. */
  reset: () => void;
}

export function createCustomerCancelEngine(steps: CustomerCancelSteps): CustomerCancelEngine {
  const bons = createCancelBons(steps);
  let reported: Record<string, number> | undefined;
  let loading: Promise<Record<string, number>> | undefined;
  /** Orders that were seen waiting; their lines are missing where only the cancellation tells of them. */
  const waiting = new Map<string, { created: number; order: OrderRecord }>();
  const ignored = new Set<string>();
  const checking = new Set<string>();
  /** Their bons are on their way, or have failed and nobody has read it. */
  const open = new Set<string>();

  const isReported = (id: string): boolean => reported?.[id] !== undefined;

  function ensureLoaded(): Promise<Record<string, number>> {
    loading ??= steps
      .loadReported()
      .catch((error) => {
        steps.log('Menge «gemeldet» nicht lesbar — starte leer', messageOf(error));
        return {};
      })
      .then((stored) => {
        reported = pruneReported(stored, steps.now());
        return reported;
      });
    return loading;
  }

  function noteWaiting(order: OrderRecord): void {
    const known = waiting.get(order.id);
    const created = Date.parse(order.createdAt ?? '') || known?.created || steps.now();
    waiting.set(order.id, { created, order: newerOrder(known?.order ?? null, order) ?? order });
    if (waiting.size <= WAITING_MAX) return;
    const oldestFirst = [...waiting].sort(([, one], [, other]) => one.created - other.created);
    for (const [id] of oldestFirst.slice(0, waiting.size - WAITING_TRIM_TO)) waiting.delete(id);
  }

  function ignore(id: string): void {
    if (ignored.size >= IGNORED_MAX) ignored.clear();
    ignored.add(id);
  }

  /** Why staff have to hear of an order whose cancellation no event told of; nothing when it never concerned them. */
  async function reasonToTell(id: string): Promise<string | undefined> {
    if (waiting.has(id)) return 'known_waiting';
    if ((await steps.kitchenPrintedHere(id)) || (await steps.receiptPrintedHere(id))) return 'printed_here';
    ignore(id);
    return undefined;
  }

  async function announce(order: OrderRecord): Promise<void> {
    const { id: orderId } = order;
    const whole = newerOrder(waiting.get(orderId)?.order ?? null, order) ?? order;
    waiting.delete(orderId);
    steps.pushNotice({
      orderId,
      receivedAt: steps.now(),
      view: noticeView(whole),
      print: 'checking',
      printedPrinters: [],
      failedPrinters: [],
    });
    const wasShown = steps.removeFromOverlay(orderId) === 'current';
    if (wasShown) {
      steps.stopAlarm();
      await steps.sleep(OVERLAY_SETTLE_MS);
    }
    if (wasShown && steps.hasPendingOverlay()) steps.startAlarm();
    else steps.playTone();
    await bons.print(whole);
    steps.forgetDue(orderId);
  }

  /** Without those that are open: after a power cut, the kitchen would cook them. */
  function saveReported(orderId: string): void {
    const told = Object.entries(reported ?? {}).filter(([id]) => !open.has(id));
    steps.saveReported(Object.fromEntries(told)).catch((error) =>
      steps.log('Menge «gemeldet» nicht gespeichert — nach einem Neustart kann die Meldung noch einmal kommen', {
        orderId,
        error: messageOf(error),
      }),
    );
  }

  function close(orderId: string): void {
    open.delete(orderId);
    saveReported(orderId);
  }

  async function handle(order: OrderRecord, via: HeardVia): Promise<Handled> {
    const { id: orderId } = order;
    const nothing = (reason: string) => ({ notify: false, reason });
    try {
      await ensureLoaded();
      if (isReported(orderId)) return nothing('already_reported');
      let reason: string | undefined = 'socket_event';
      if (via !== 'socket_cancelled') {
        if (checking.has(orderId)) return nothing('check_running');
        checking.add(orderId);
        reason = await reasonToTell(orderId).finally(() => checking.delete(orderId));
        if (!reason) return nothing('not_known_here');
        // The event may have come meanwhile.
        if (isReported(orderId)) return nothing('already_reported');
      }
      // Nothing waits between this look and the claim, so the first that comes here tells it.
      reported = pruneReported({ ...reported, [orderId]: steps.now() }, steps.now());
      ignored.delete(orderId);
      steps.log(`Kundenstorno gemeldet (${reason}, ${via})`, { orderId });
      open.add(orderId);
      await announce(order);
      if (!bons.hasFailed(orderId)) close(orderId);
      return { notify: true, reason };
    } catch (error) {
      steps.log('Kundenstorno: Meldung gescheitert', { orderId, via, error: messageOf(error) });
      return nothing('error');
    }
  }

  return {
    observe: (order, via, event) => {
      try {
        if (isCustomerCancel(order, via, event)) {
          if (isReported(order.id)) return null;
          if (via !== 'socket_cancelled') {
            if (ignored.has(order.id)) return null;
            if (isStaleForFallback(order, steps.now())) {
              ignore(order.id);
              return null;
            }
          }
          return handle(order, via);
        }
        if (isWaitingOrder(order)) noteWaiting(order);
      } catch (error) {
        steps.log('Kundenstorno: Prüfung gescheitert', { via, error: messageOf(error) });
      }
      return null;
    },
    retryPrint: async (orderId) => {
      await bons.retry(orderId);
      if (!bons.hasFailed(orderId)) close(orderId);
    },
    acknowledge: (orderId) => {
      if (bons.hasFailed(orderId)) close(orderId);
    },
    reset: () => {
      // Whoever signs in next reads it.
      const unread = [...open].filter(bons.hasFailed);
      for (const orderId of unread) open.delete(orderId);
      reported &&= Object.fromEntries(Object.entries(reported).filter(([id]) => !unread.includes(id)));
      waiting.clear();
      ignored.clear();
      checking.clear();
      bons.reset();
    },
  };
}
