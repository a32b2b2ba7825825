import { currentAmounts, usePaymentStore } from './paymentStore.ts';

/** The action that is inside the door now. */
let inside: symbol | null = null;

/** Whether a tap still holds after the checks of the sale: they may refuse it, or change what it costs. */
async function holdsAfter(checks: Promise<boolean>): Promise<boolean> {
  const { grandTotalCents } = currentAmounts();
  return (await checks) && currentAmounts().grandTotalCents === grandTotalCents;
}

/**
 * The one door for whatever takes money or books a sale: while an action is inside, no other one begins. It shuts at the
 * tap itself, since a second tap can come before the screen is drawn again.
 */
export async function payOnce(action: () => Promise<void>): Promise<void> {
  if (inside) return;
  const self = Symbol('payment');
  inside = self;
  usePaymentStore.setState({ paying: true });
  try {
    const { checks } = usePaymentStore.getState();
    if (!checks || (await holdsAfter(checks))) await action();
  } finally {
    if (inside === self) openDoor();
  }
}

/** The sale is booked: what its payment still has to do, such as printing, keeps the next one from nothing. */
export function openDoor(): void {
  inside = null;
  usePaymentStore.setState({ paying: false });
}
