import { showComingSoon } from '../i18n/comingSoon.ts';

interface ParkOptions {
  /** The open tab of a customer card that the ticket goes on. */
  customerCardTabId?: string;
  customerName?: string;
}

/** Parks the cart as a ticket and says how it went. Nothing can be parked yet: the cart stays as it is. */
export async function handleSaveAsTicket(_options?: ParkOptions): Promise<void> {
  showComingSoon('park');
}
