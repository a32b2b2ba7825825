import type { PrinterConfig } from '../printerStore.ts';

/** The least time between two hints that nothing prints for the kitchen. */
export const NO_PRINTER_HINT_EVERY_MS = 3600000;

/** Those that have categories. */
export const kitchenPrintersOf = (printers: PrinterConfig[]): PrinterConfig[] =>
  printers.filter(({ categoryIds }) => categoryIds?.length);

export const hasKitchenPrinter = (printers: PrinterConfig[]): boolean => kitchenPrintersOf(printers).length > 0;

/** An automatic-printing switch is on, but no printer prints for the kitchen. */
export const channelWarns = (enabled: unknown, printers: PrinterConfig[]): boolean =>
  enabled === true && !hasKitchenPrinter(printers);

export const noPrinterHintDue = (lastShownAt: number | null | undefined, now: number): boolean =>
  lastShownAt == null || now - lastShownAt >= NO_PRINTER_HINT_EVERY_MS;
