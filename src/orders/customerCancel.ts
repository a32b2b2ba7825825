import type { OrderRecord } from '../service/orders/orderRecord.ts';
import type { OrderCancelledEvent } from '../service/realtime.ts';

export interface CustomerCancelEngine {
  /** Looks at an order that the register heard of. Never fails. */
  observe: (
    order: OrderRecord,
    via: 'poll' | 'socket_order' | 'socket_cancelled',
    event?: OrderCancelledEvent,
  ) => Promise<{ notify: boolean; reason: string }> | null;
  /** Prints the failed cancellation bons of an order again. */
  retryPrint: (orderId: string) => Promise<void>;
  /** Forgets what it holds in memory. */
  reset: () => void;
}

export interface CustomerCancelSounds {
  stopAlarm: () => void;
  startAlarm: () => void;
  playTone: () => void;
}

/** Tells of orders that their customers cancelled after they had reached this register. None are recognised yet. */
export const wireCustomerCancel = (_sounds: CustomerCancelSounds): CustomerCancelEngine => ({
  observe: () => null,
  retryPrint: async () => {},
  reset: () => {},
});
