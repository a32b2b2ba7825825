import { useOpenDialogsStore } from '../cart/openDialogsStore.ts';
import { useAfterSaleStore } from '../payment/afterSale/afterSaleStore.ts';
import type { Stop } from '../platform/clock.ts';
import { useSellingStore } from './sellingStore.ts';

/** Whether a dialog of the sale is open. The information about a product is none. */
export function isSaleDialogOpen(): boolean {
  const { checkout, optionsTarget, openPriceTarget, measuredTarget, cartDialog } = useSellingStore.getState();
  const { stampPrompt, pagerPrompt, receiptOrderId } = useAfterSaleStore.getState();
  const open = optionsTarget || openPriceTarget || measuredTarget || cartDialog;
  return checkout === 'paying' || !!(open || stampPrompt || pagerPrompt || receiptOrderId);
}

/** Lets the rest of the register know while one is open. */
export function announceSaleDialogs(): Stop {
  const { setDialogOpen } = useOpenDialogsStore.getState();
  const announce = () => setDialogOpen('pos-screen', isSaleDialogOpen());
  const stopWatching = [useSellingStore.subscribe(announce), useAfterSaleStore.subscribe(announce)];
  return () => {
    for (const stop of stopWatching) stop();
    setDialogOpen('pos-screen', false);
  };
}
