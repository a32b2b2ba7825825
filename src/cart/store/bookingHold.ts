import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showToast } from '../../platform/notices.ts';

let held = false;

/**
 * While the cart is booked it stays as it is: what is added meanwhile would be booked wrongly, or cleared away with the
 * old sale.
 */
export function holdCartForBooking(hold: boolean): void {
  held = hold;
}

export const isCartBeingBooked = (): boolean => held;

/** Why a tap did nothing. */
export function showCartBeingBooked(): void {
  console.warn('[Cart] Buchung läuft: Änderung nicht übernommen');
  showToast(useLanguageStore.getState().t('sumup_processing'));
}
