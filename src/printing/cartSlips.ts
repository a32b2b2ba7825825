import { showComingSoon } from '../i18n/comingSoon.ts';

/** Prints what was ordered so far, with a provisional sum. Not available yet. */
export async function handlePrintOrderSlip(): Promise<void> {
  showComingSoon('order_ticket');
}

/** Prints the cart as a receipt that is not paid yet. Not available yet. */
export async function handlePrintOpenReceipt(): Promise<void> {
  showComingSoon('print_receipt');
}
