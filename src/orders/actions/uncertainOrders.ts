import { after, type Stop } from '../../platform/clock.ts';
import type { OrderAction } from './orderAction.ts';

/*
 * The orders of which this run does not know whether its last action took effect. The next try asks the service first.
 */

export const ORDER_UNCERTAIN_REMIND_MS = 60000;

const uncertain = new Map<string, OrderAction>();
const reminders = new Map<string, Stop>();

function stopReminder(id: string): void {
  reminders.get(id)?.();
  reminders.delete(id);
}

export const markOrderUncertain = (id: string, action: OrderAction): void => void uncertain.set(id, action);

export const isOrderUncertain = (id: string): boolean => uncertain.has(id);

export function clearOrderUncertain(id: string): void {
  uncertain.delete(id);
  stopReminder(id);
}

/** Calls back once after the given time, unless it has become clear by then. Asked again, the time begins anew. */
export function remindUncertainOrder(id: string, remind: () => void, delay = ORDER_UNCERTAIN_REMIND_MS): void {
  stopReminder(id);
  const stop = after(delay, () => {
    reminders.delete(id);
    remind();
  });
  reminders.set(id, stop);
}
