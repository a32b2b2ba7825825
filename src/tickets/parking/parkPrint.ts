import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { computeUnprintedItems, markItemsPrinted } from '../../printing/kitchen/printedLines.ts';
import { type PrintersResult, printKitchenBonsOnly, printOrderToAllPrinters } from '../../printing/orderPrintJobs.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { troubleText } from '../../printing/printerTrouble.ts';
import { getParkReceiptEnabled } from '../../printing/printSwitches.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { withoutPriceNotes } from '../../service/orders/priceNotes.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** A discount that came or went makes no other dish of a line. */
const asCooked = (lines: OrderLine[] | null | undefined): OrderLine[] =>
  (lines ?? []).map((line) => ({ ...line, optionsText: withoutPriceNotes(line.optionsText) || null }));

/** The kitchen gets what it does not have yet of a ticket that was there before, perhaps without any lines. */
async function printNewLines(ticket: OrderRecord, loaded: OrderLine[], businessName: string): Promise<PrintersResult> {
  const items = await computeUnprintedItems(ticket.id, asCooked(ticket.items), asCooked(loaded));
  return items.length
    ? printKitchenBonsOnly({ ...ticket, items, followUpBon: loaded.length > 0 }, businessName)
    : { printed: [], failed: [] };
}

/** All of a new ticket goes to the kitchen, and the guest gets a receipt where the shop wants one. */
async function printNewTicket(ticket: OrderRecord, businessName: string): Promise<PrintersResult> {
  const { printers, selectedPrinter } = usePrinterStore.getState();
  if (!(await getParkReceiptEnabled())) return printKitchenBonsOnly(ticket, businessName);
  const { user } = useAuthStore.getState();
  const request = {
    businessName,
    receiptSettings: await lastReceiptSettings(),
    staffName: user?.name ?? null,
    address: user?.location?.address ?? '',
    phone: user?.location?.phone ?? '',
  };
  if (printers.length) return printOrderToAllPrinters(ticket, request);
  if (selectedPrinter) await PrinterManager.printReceipt(selectedPrinter, ticket, request);
  return { printed: [], failed: [] };
}

/** Prints what was parked: `loaded` are the lines that the ticket had before, null for a new one. Never fails. */
export async function printParkedTicket(saved: OrderRecord, loaded: OrderLine[] | null): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { printers, selectedPrinter } = usePrinterStore.getState();
  if (!printers.length && (loaded || !selectedPrinter)) return;
  const { user } = useAuthStore.getState();
  const businessName = user?.restaurant?.name || 'Restaurant';
  const ticket = { ...saved, staffName: saved.staffName || user?.name || null };
  try {
    const { failed } = await (loaded
      ? printNewLines(ticket, loaded, businessName)
      : printNewTicket(ticket, businessName));
    if (failed.length) showAlert(t('print_failed'), t('print_failed_at', { names: failed.join(', ') }));
    if (printers.length) await markItemsPrinted(saved.id, saved.items ?? []);
  } catch (error) {
    showAlert(t('print_failed'), troubleText(error, 'print_failed'));
  }
}
