import { showComingSoon } from '../i18n/comingSoon.ts';

/** Pays from the balance of the guest's card. Not available yet. */
export async function openCustomerCardPay(): Promise<void> {
  showComingSoon('ccb_pay_title');
}
