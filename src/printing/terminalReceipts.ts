import { messageOf } from '../platform/errorMessage.ts';
import type { TerminalReceipts } from '../terminals/cardDriver.ts';
import { PrintoutBuilder } from './layouts/printoutBuilder.ts';
import { PrinterManager } from './printerManager.ts';
import { usePrinterStore } from './printerStore.ts';
import { getEftMerchantCopyPrintEnabled, getEftReceiptPrintEnabled } from './printSwitches.ts';

type Lines = readonly string[] | null | undefined;

function receiptOf(lines: readonly string[]): Uint8Array {
  const paper = new PrintoutBuilder().init().align('left');
  for (const line of lines) paper.line(line);
  return paper.feed(4).cut().toBuffer();
}

/**
 * Prints what a terminal gives the cardholder and, where the shop wants it, its own copy. Nobody waits for it, and a failure
 * changes nothing about the payment.
 */
export async function printTerminalReceipts({ terminal, cardholder, merchant }: TerminalReceipts): Promise<void> {
  try {
    const printer = usePrinterStore.getState().getReceiptPrinter();
    if (!printer || !cardholder.length || !(await getEftReceiptPrintEnabled())) return;
    await PrinterManager.printRaw(printer, receiptOf(cardholder));
    if (merchant.length && (await getEftMerchantCopyPrintEnabled()))
      await PrinterManager.printRaw(printer, receiptOf(merchant));
  } catch (error) {
    console.warn(`[Payment] ${terminal} card receipt print failed:`, messageOf(error));
  }
}

/** The Nexi terminal's receipts. */
export const printNexiReceipt = (cardholder: Lines, merchant: Lines): Promise<void> =>
  printTerminalReceipts({ terminal: 'Nexi', cardholder: cardholder ?? [], merchant: merchant ?? [] });
