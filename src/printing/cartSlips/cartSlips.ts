/*
 * Prints the current cart on paper before it is paid, as an order slip or as an open receipt. Both
 * read the stores once at the start, refuse with a notice when there is no printer, and show a
 * toast only after the print has gone through. An error on the way goes to `tellPrintFailure`, so
 * callers get no rejection from a failed print.
 */
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { loadOptionGroupsCache } from '../../shop/products/optionGroups.ts';
import { hasKitchenPrinter } from '../kitchen/kitchenPrinters.ts';
import { receiptCustomerFromCart } from '../layouts/customerBlock.ts';
import { PrinterManager } from '../printerManager.ts';
import { usePrinterStore } from '../printerStore.ts';
import { tellPrintFailure } from '../printerTrouble.ts';
import { fetchLogoBitmap } from '../receiptLogo.ts';
import { lastReceiptSettings } from '../receiptSettings.ts';
import { buildOpenReceipt, snapshotOf } from './openReceipt.ts';

/** Prints what was ordered so far, with a provisional sum. */
export async function handlePrintOrderSlip(): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { user } = useAuthStore.getState();
  const cart = useCartStore.getState();
  // The receipt printer, which need not be the selected one that the open receipt uses.
  const printer = usePrinterStore.getState().getReceiptPrinter();
  // The printer is checked before the cart, so with both missing only the printer is reported.
  if (!printer) return showToast(t('no_printer'), { error: true });
  if (cart.items.length === 0) return showToast(t('cart_empty'));
  try {
    // Everything comes from the state read above, so a later change of the store does not mix two
    // carts on one slip.
    await PrinterManager.printBestellticket(printer, {
      businessName: user?.restaurant?.name || 'Restaurant',
      locationAddress: user?.location?.address ?? '',
      staffName: user?.name || t('staff'),
      tableNumber: cart.fulfillmentType === 'DINE_IN' ? cart.tableNumber : null,
      customer: receiptCustomerFromCart(cart),
      fulfillmentType: cart.fulfillmentType,
      orderId: cart.loadedTicketId,
      note: cart.note || null,
      items: cart.items,
      subtotalCents: cart.getSubtotalCents(),
    });
    // It looks like an order, and nobody would cook it.
    if (!hasKitchenPrinter(usePrinterStore.getState().printers)) showToast(t('order_ticket_printed'));
    else showToast(`${t('order_ticket_printed')}\n${t('order_ticket_kitchen_hint')}`, { long: true });
  } catch (error) {
    tellPrintFailure(error);
  }
}

/** Prints the cart as a receipt that is not paid yet. */
export async function handlePrintOpenReceipt(): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { user } = useAuthStore.getState();
  const { selectedPrinter } = usePrinterStore.getState();
  if (!selectedPrinter) return showAlert(t('error'), t('no_printer'));
  // Has to stay before the first await. Settings and logo take time to load, and the cart may be
  // cleared or filled anew meanwhile; the receipt shows the cart and the time of the tap.
  const snapshot = snapshotOf(useCartStore.getState());
  const printedAt = new Date(serviceNow());
  try {
    // The option groups are loaded for their cache, which is why their result is dropped; the wait
    // makes sure that they are there before the receipt is built.
    const [loadedSettings] = await Promise.all([lastReceiptSettings(), loadOptionGroupsCache()]);
    const settings = loadedSettings ?? {};
    // Runs after the settings because its address and contrast come from them. Without settings
    // both are undefined.
    const logo = await fetchLogoBitmap(settings.logoUrl, settings.logoContrast);
    const businessName = user?.restaurant?.name || 'Velnora POS';
    await PrinterManager.printRaw(
      selectedPrinter,
      buildOpenReceipt({ ...snapshot, businessName, settings, logo, printedAt, t }),
    );
    // The sale is still to be paid, and looks done.
    showToast(`${t('slip_printed')} · ${t('not_yet_paid')}`);
  } catch (error) {
    // Failures while loading settings, option groups or logo end up here as well, not only those
    // of the printer.
    tellPrintFailure(error);
  }
}
