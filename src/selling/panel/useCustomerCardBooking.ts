import { showComingSoon } from '../../i18n/comingSoon.ts';

interface CustomerCardBooking {
  /** A card is being waited for. */
  busy: boolean;
  /** Puts the cart on the open tab of a customer card. */
  handleSaveToCustomerCard: () => Promise<void>;
}

const notAvailable: CustomerCardBooking = {
  busy: false,
  handleSaveToCustomerCard: async () => showComingSoon('cc_book'),
};

/** Books the cart to a customer card that is held to the reader. Not built yet. */
export const useCustomerCardBooking = (): CustomerCardBooking => notAvailable;
