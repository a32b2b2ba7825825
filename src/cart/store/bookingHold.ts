import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { Stop } from '../../platform/clock.ts';
import { showToast } from '../../platform/notices.ts';
import { holdCart } from './cartHold.ts';

let release: Stop | null = null;

/**
 * While the cart is on its way to the service it stays as it is, whoever changes it: what is added meanwhile would be
 * booked wrongly, or cleared away with the old sale. People are told by `sayWhy`.
 */
export function holdCartForBooking(hold: boolean, sayWhy = showCartBeingBooked): void {
  release?.();
  release = hold ? holdCart(sayWhy) : null;
}

export const isCartBeingBooked = (): boolean => release !== null;

/** Why a tap did nothing. */
export function showCartBeingBooked(): void {
  console.warn('[Cart] Buchung läuft: Änderung nicht übernommen');
  showToast(useLanguageStore.getState().t('sumup_processing'));
}
