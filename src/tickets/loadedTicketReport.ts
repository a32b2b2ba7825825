import type { CartStore } from '../cart/store/cartActions.ts';
import type { CartContent } from '../cart/store/cartState.ts';
import { type Translate, useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { showAlert } from '../platform/notices.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { splitReasonKey } from '../service/orders/split/splitReason.ts';
import { freshCheckModeOf, isOpenParkTicket, type LoadedTicketCheck } from './loadedTicketCheck.ts';

interface Notices {
  t: Translate;
  alert: (title: string, text: string) => void;
  toast: (text: string) => void;
}

/** Tells the cashier what the check of a loaded ticket found; true when the payment or the parking has to stop. */
export function reportLoadedTicketCheck(
  result: LoadedTicketCheck,
  action: 'pay' | 'park',
  { t, alert, toast }: Notices,
): boolean {
  const nothingDone = t(action === 'park' ? 'loaded_ticket_nothing_saved' : 'loaded_ticket_nothing_charged');
  switch (result.kind) {
    case 'skip':
    case 'same':
      return false;
    case 'unknown':
      toast(t('loaded_ticket_unverified'));
      return false;
    case 'changed':
      if (result.mode === 'split') {
        const reason = t(splitReasonKey(result.splitReason));
        alert(t('split_refused_title'), [t('loaded_split_changed_msg'), reason, nothingDone].join('\n\n'));
      } else {
        const text = t(result.why === 'items' ? 'loaded_ticket_changed_msg' : 'loaded_ticket_closed_msg');
        const hint = action === 'pay' ? ` ${t('loaded_ticket_reload_hint')}` : '';
        alert(t('loaded_ticket_changed_title'), `${text}\n\n${nothingDone}${hint}`);
      }
      return true;
  }
}

/** True, and said, when a ticket was paid or cancelled since the tables were listed. */
export function alertIfTicketClosed(ticket: OrderRecord): boolean {
  if (!ticket.ticketNumber || isOpenParkTicket(ticket)) return false;
  const { t } = useLanguageStore.getState();
  showAlert(t('loaded_ticket_changed_title'), t('loaded_ticket_closed_msg'));
  return true;
}

type VoucherCart = CartContent & Pick<CartStore, 'voucherCode' | 'getDiscountCents'>;

/** Whether a voucher is redeemed on a loaded ticket. One whose worth cannot be read counts. */
export function ticketVoucherActive(cart: VoucherCart): boolean {
  if (freshCheckModeOf(cart) !== 'ticket' || !cart.voucherCode?.trim()) return false;
  try {
    return cart.getDiscountCents() > 0;
  } catch (error) {
    console.warn('[loadedTicketSync] Rabatt nicht lesbar:', messageOf(error));
    return true;
  }
}

/** Whether a voucher on a loaded ticket cannot be honoured, since only the service can tell its worth. */
export function ticketVoucherNeedsConnection(
  result: LoadedTicketCheck,
  cart: VoucherCart,
  noBaseCounts: boolean,
): boolean {
  if (result.kind !== 'unknown' || !ticketVoucherActive(cart)) return false;
  return ['offline', 'no_answer', 'queued'].includes(result.why) || (result.why === 'no_base' && noBaseCounts);
}

/** The same, and said. */
export function reportTicketVoucherNeedsConnection(
  result: LoadedTicketCheck,
  cart: VoucherCart,
  noBaseCounts: boolean,
  { t, alert }: Pick<Notices, 't' | 'alert'>,
): boolean {
  if (!ticketVoucherNeedsConnection(result, cart, noBaseCounts)) return false;
  alert(t('voucher'), t('voucher_ticket_needs_connection'));
  return true;
}
