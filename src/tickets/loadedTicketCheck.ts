import type { CartStore } from '../cart/store/cartActions.ts';
import type { CartState } from '../cart/store/cartState.ts';
import type { Translate } from '../i18n/languageStore.ts';
import type { api } from '../session/api.ts';

export const LOADED_TICKET_CHECK_TIMEOUT_MS = 2500;

export interface LoadedTicketCheck {
  /** "skip": there is nothing to compare; "unknown": the service could not say. */
  kind: 'skip' | 'same' | 'changed' | 'unknown';
}

type LoadedCart = Pick<
  CartState,
  'loadedTicketId' | 'loadedTicketNumber' | 'splitOriginalTicketId' | 'splitSelectedItems'
>;

/** What a cart has to be compared with: the ticket that it was split from, or the one that was loaded. */
export function freshCheckModeOf(cart: LoadedCart): 'split' | 'ticket' | null {
  if (cart.splitOriginalTicketId) return cart.splitSelectedItems?.length ? 'split' : null;
  return cart.loadedTicketId && cart.loadedTicketNumber ? 'ticket' : null;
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
  return { kind: freshCheckModeOf(cart) ? 'unknown' : 'skip' };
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

/** True, and said, when a voucher on a loaded ticket cannot be honoured, since only the service can tell its worth. */
export function reportTicketVoucherNeedsConnection(
  { kind }: LoadedTicketCheck,
  cart: LoadedCart & Pick<CartStore, 'voucherCode' | 'getDiscountCents'>,
  offline: boolean,
  { t, alert }: { t: Translate; alert: (title: string, text: string) => void },
): boolean {
  const redeemsVoucher = freshCheckModeOf(cart) === 'ticket' && !!cart.voucherCode && cart.getDiscountCents() > 0;
  if (kind !== 'unknown' || !offline || !redeemsVoucher) return false;
  alert(t('voucher'), t('voucher_ticket_needs_connection'));
  return true;
}
