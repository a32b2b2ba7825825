import type { ChargedCard } from '../../cart/collected/paymentLegs.ts';
import { holdCart } from '../../cart/store/cartHold.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { acquireTerminalLock, type TerminalKind } from '../../terminals/terminalLock.ts';
import { mapServerError } from '../paying/bookingErrors.ts';
import { bookSale } from '../paying/bookSale.ts';
import { setError, usePaymentStore } from '../paying/paymentStore.ts';
import { type Charge, collectChargedLeg } from './charge.ts';
import { askCardChargeConfirm, warning } from './chargeQuestions.ts';

/*
 * While a terminal works, the sale belongs to it: people cannot change it, and no other payment begins. All of it goes on
 * when the dialog or the screen is closed meanwhile.
 */

export interface TerminalWork {
  /** A part of the payment is taken, or the whole sale is booked. Rejects when that fails; the card then stays in the cart. */
  settle(card: ChargedCard, charge: Charge, chargedCents?: number | null): Promise<void>;
}

export function sayTerminalWorks(): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('terminal_payment_running_title'), t('terminal_payment_running_message'));
}

export async function atTerminal(kind: TerminalKind, work: (terminal: TerminalWork) => Promise<void>): Promise<void> {
  const releaseTerminal = acquireTerminalLock(kind);
  const releaseCart = holdCart(sayTerminalWorks);
  const settle: TerminalWork['settle'] = async (card, charge, chargedCents) => {
    if (charge.isPart) {
      collectChargedLeg(card, charge.cents, chargedCents);
      return;
    }
    // From here on the booking itself holds the cart, and empties it in the end.
    const booking = bookSale({ card }, releaseTerminal);
    releaseCart();
    await booking;
  };
  usePaymentStore.setState({ statusText: '', isCharging: true });
  try {
    await work({ settle });
  } finally {
    usePaymentStore.setState({ statusText: '', isCharging: false });
    releaseCart();
    releaseTerminal();
  }
}

/** What an earlier charge has left; undefined, and said, when the device cannot tell: then no new one may begin. */
export const readEarlier = <Left>(read: () => Promise<Left>): Promise<Left | undefined> =>
  read().catch(() => {
    setError(useLanguageStore.getState().t('error'));
    return undefined;
  });

/** What a failure around a charge means to the cashier. */
export function chargeErrorText(error: unknown, fallback: string): string {
  const code = errorCodeOf(error);
  return code ? mapServerError(code, useLanguageStore.getState().t) : messageOf(error) || fallback;
}

/** The card is charged and the sale is not booked: the cashier decides, and nothing is charged again. */
export function tellBookingFailed(card: ChargedCard, reason: string): void {
  const { t } = useLanguageStore.getState();
  setError(warning(`${t('payment_charged_booking_failed')}: ${reason}`));
  askCardChargeConfirm(card);
}
