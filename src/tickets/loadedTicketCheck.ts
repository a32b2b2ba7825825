import type { CartState } from '../cart/store/cartState.ts';
import type { Translate } from '../i18n/languageStore.ts';
import type { api } from '../session/api.ts';

export const LOADED_TICKET_CHECK_TIMEOUT_MS = 2500;

export interface LoadedTicketCheck {
  /** "skip": there is nothing to compare; "unknown": the service could not say. */
  kind: 'skip' | 'same' | 'changed' | 'unknown';
}

interface CheckInput {
  cart: CartState;
  moneyCollected: boolean;
  knownOffline: boolean;
  get: typeof api.get;
  put: typeof api.put;
  /** The version of splitting bills that the service understands. */
  splitContract: number;
  timeoutMs: number;
}

/** Whether the loaded ticket is still as the service has it. Nothing is compared yet, so nobody knows. */
export async function checkLoadedTicketFresh({ cart }: CheckInput): Promise<LoadedTicketCheck> {
  return { kind: cart.loadedTicketNumber || cart.splitOriginalTicketId ? 'unknown' : 'skip' };
}

/** Tells the cashier what the check found; true when the payment or the parking has to stop. */
export function reportLoadedTicketCheck(
  { kind }: LoadedTicketCheck,
  _action: 'pay' | 'park',
  { t, toast }: { t: Translate; alert: (title: string, text: string) => void; toast: (text: string) => void },
): boolean {
  if (kind === 'unknown') toast(t('loaded_ticket_unverified'));
  return false;
}
