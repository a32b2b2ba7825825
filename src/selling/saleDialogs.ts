import { useOpenDialogsStore } from '../cart/openDialogsStore.ts';
import type { Stop } from '../platform/clock.ts';
import { useSellingStore } from './sellingStore.ts';

/** Whether a dialog of the sale is open. The information about a product is none. */
export function isSaleDialogOpen(): boolean {
  const { checkout, optionsTarget, openPriceTarget, measuredTarget, cartDialog } = useSellingStore.getState();
  return checkout === 'paying' || !!(optionsTarget || openPriceTarget || measuredTarget || cartDialog);
}

/** Lets the rest of the register know while one is open. */
export function announceSaleDialogs(): Stop {
  const { setDialogOpen } = useOpenDialogsStore.getState();
  const announce = () => setDialogOpen('pos-screen', isSaleDialogOpen());
  const stopWatching = useSellingStore.subscribe(announce);
  return () => {
    stopWatching();
    setDialogOpen('pos-screen', false);
  };
}
