import { useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import type { OrderLine, OrderRecord } from '../service/orders/orderRecord.ts';
import { buildKitchenBon, printKitchenBon } from './kitchen/kitchenBon.ts';
import type { KitchenOrder } from './kitchen/kitchenBonContent.ts';
import { kitchenPrintersOf } from './kitchen/kitchenPrinters.ts';
import type { InRun } from './kitchen/kitchenRun.ts';
import { printReceipt, type ReceiptRequest } from './layouts/receipt.ts';
import { type PrinterConfig, printerLabel, usePrinterStore } from './printerStore.ts';
import { printLogged } from './printLog.ts';
import { printRaw } from './transports/printRaw.ts';

/** How the printers of one job fared, by the names that staff know, in the order in which they printed. */
export interface PrintersResult {
  printed: string[];
  failed: string[];
}

export interface KitchenPrintResult extends PrintersResult {
  failedPrinterIds: string[];
}

/** One printer after the other; a failure stops none of the next. */
async function printOnEach(
  printers: PrinterConfig[],
  print: (printer: PrinterConfig) => Promise<void>,
  failure: string,
): Promise<KitchenPrintResult> {
  const result: KitchenPrintResult = { printed: [], failed: [], failedPrinterIds: [] };
  for (const printer of printers) {
    const name = printerLabel(printer);
    try {
      await print(printer);
      result.printed.push(name);
    } catch (error) {
      console.error(`${failure} ${name}:`, messageOf(error));
      result.failed.push(name);
      result.failedPrinterIds.push(printer.id);
    }
  }
  return result;
}

/**
 * Kitchen bons on every printer with categories, then the customer receipt. Rejects only when there is no printer. The
 * receipt alone needs no run of the order.
 */
export async function printOrderToAllPrinters(
  order: OrderRecord,
  request: ReceiptRequest & { skipKitchen: true },
): Promise<PrintersResult>;
export async function printOrderToAllPrinters(
  order: InRun<OrderRecord>,
  request?: ReceiptRequest,
): Promise<PrintersResult>;
export async function printOrderToAllPrinters(
  order: OrderRecord,
  request: ReceiptRequest = {},
): Promise<PrintersResult> {
  const { printers, getReceiptPrinter } = usePrinterStore.getState();
  if (printers.length === 0) throw new Error(useLanguageStore.getState().t('no_printer'));
  const receiptPrinter = request.skipReceipt ? null : getReceiptPrinter();
  const kitchen = await printOnEach(
    request.skipKitchen ? [] : kitchenPrintersOf(printers),
    (printer) => printKitchenBon(printer, order, request.businessName),
    'Print failed for',
  );
  const receipt = await printOnEach(
    receiptPrinter ? [receiptPrinter] : [],
    (printer) => printReceipt(printer, order, request),
    'Receipt print failed:',
  );
  return { printed: [...kitchen.printed, ...receipt.printed], failed: [...kitchen.failed, ...receipt.failed] };
}

/** Kitchen bons on every printer with categories, or on those of them that are named. Never fails. */
export async function printKitchenBonsOnly(
  order: InRun<KitchenOrder>,
  businessName?: string,
  printerIds?: string[],
): Promise<KitchenPrintResult> {
  const printers = kitchenPrintersOf(usePrinterStore.getState().printers);
  return printOnEach(
    printerIds ? printers.filter(({ id }) => printerIds.includes(id)) : printers,
    (printer) => printKitchenBon(printer, order, businessName),
    'Kitchen bon failed for',
  );
}

/** Tells a kitchen printer that the customer has cancelled these lines. Rejects with the printer's failure. */
export async function printCustomerCancelBon(
  printer: PrinterConfig,
  order: OrderRecord,
  businessName = 'Restaurant',
  lines: OrderLine[] = [],
): Promise<void> {
  await printLogged(order, { kind: 'CUSTOMER_CANCEL', printer, lines }, async () =>
    printRaw(printer, await buildKitchenBon(printer, { ...order, cancelBon: true }, { businessName, lines })),
  );
}
