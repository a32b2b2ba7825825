/*
 * Turns an order into the bytes of a customer receipt and sends them to a printer. printReceipt
 * first awaits the option groups and the logo bitmap, because buildReceipt runs without waiting
 * for anything. buildReceipt hands one PrintoutBuilder and one ReceiptContent through letterhead,
 * order head, items, totals and foot, so the order of those calls is the order on paper. The
 * drawer is opened either inside the print job or by a separate call after it, not by both.
 */
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { loadOptionGroupsCache } from '../../shop/products/optionGroups.ts';
import { openCashDrawer } from '../cashDrawer.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { printLogged } from '../printLog.ts';
import { printText } from '../printText.ts';
import { fetchLogoBitmap } from '../receiptLogo.ts';
import type { ReceiptSettings } from '../receiptSettings.ts';
import { printRaw } from '../transports/printRaw.ts';
import { PrintoutBuilder } from './printoutBuilder.ts';
import type { ReceiptContent, ReceiptPrintOptions } from './receiptContent.ts';
import { linesOf, printLetterhead, printOrderHead } from './receiptHead.ts';
import { printItems } from './receiptItems.ts';
import { printTotals } from './receiptTotals.ts';

/**
 * Staff name and number fall back on the next choice when the first is empty as well as when it is
 * missing. Without a number there is neither barcode nor the switch back to left alignment.
 */
function printFoot(paper: PrintoutBuilder, { order, settings, options, kickDrawer }: ReceiptContent): void {
  const staffName = options.staffName || order.staffName;
  const number = order.ticketNumber || order.orderNumber;
  paper.feed().align('center');
  if (staffName) paper.line(`${printText('receipt_served_by')} ${staffName}`);
  for (const line of settings.bonFooter ? linesOf(settings.bonFooter) : [printText('receipt_thank_you')])
    paper.line(line);
  if (number) paper.feed().barcode(number).line(number).align('left');
  paper.feed(3);
  if (kickDrawer) paper.openDrawer();
  paper.feed(5).cut();
}

/** The customer receipt as a finished print job. */
export function buildReceipt(content: ReceiptContent): Uint8Array {
  const paper = new PrintoutBuilder().init();
  printLetterhead(paper, content);
  printOrderHead(paper, content);
  printItems(paper, content);
  printTotals(paper, content);
  printFoot(paper, content);
  return paper.toBuffer();
}

export interface ReceiptRequest extends ReceiptPrintOptions {
  businessName?: string;
  address?: string;
  phone?: string;
  receiptSettings?: ReceiptSettings | null;
}

/**
 * Prints the customer receipt of an order and tells the service about it. Rejects with the printer's failure.
 */
export async function printReceipt(
  printer: PrinterConfig,
  order: OrderRecord,
  { businessName = 'Restaurant', address = '', phone = '', receiptSettings, ...options }: ReceiptRequest = {},
): Promise<void> {
  const printedAt = new Date(serviceNow());
  const settings = receiptSettings ?? {};
  // Both must be exactly true: a reprint that passes no allowDrawer leaves the drawer shut
  // whatever the settings say.
  const opensDrawer = settings.openDrawerOnPrint === true && options.allowDrawer === true;
  const isBuiltin = printer.type === 'sunmi';
  await loadOptionGroupsCache();
  const logo = await fetchLogoBitmap(settings.logoUrl, settings.logoContrast);
  const kickDrawer = opensDrawer && !isBuiltin;
  // A failed print rejects here, so the separate drawer call below is not reached. When that call
  // itself fails, the error is caught and logged, and the receipt still counts as printed.
  await printLogged(order, { kind: 'RECEIPT', printer }, async () =>
    printRaw(
      printer,
      buildReceipt({ order, businessName, address, phone, settings, options, logo, printedAt, kickDrawer }),
    ),
  );
  // The drawer of a register with a printer of its own is not at that printer.
  if (opensDrawer && isBuiltin)
    await openCashDrawer(printer).catch((error) =>
      console.warn('[PrinterManager] built-in drawer open failed:', error.message),
    );
}
