import { usePaymentStore } from './paymentStore.ts';

/**
 * The one door for whatever takes money or books a sale: while an action is inside, no other one begins. The flag is set
 * at the tap itself, since a second tap can come before the screen is drawn again.
 */
export async function payOnce(action: () => Promise<void>): Promise<void> {
  if (usePaymentStore.getState().paying) return;
  usePaymentStore.setState({ paying: true });
  try {
    await action();
  } finally {
    usePaymentStore.setState({ paying: false });
  }
}
