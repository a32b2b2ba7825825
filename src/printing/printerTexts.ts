import { textOf } from '../platform/outsideData.ts';

interface PrinterTexts {
  name?: string | null;
  label?: string | null;
  vendor?: string | null;
  model?: string | null;
  address?: string | null;
}

/** Names from Bluetooth, USB and network records may hold control characters. */
export const cleanPrinterText = (value: unknown): string =>
  textOf(value)
    .replace(/(?![\t\n\r])\p{Cc}/gu, '')
    .replace(/[\t\n\r]+/g, ' ')
    .trim();

export const cleanPrinterName = (value: unknown, fallback: string): string => cleanPrinterText(value) || fallback;

/** A copy with clean texts: never without a name, and without a label, vendor or model that cleans to nothing. */
export function withCleanPrinterTexts<Printer extends PrinterTexts>(printer: Printer): Printer & { name: string } {
  const clean = {
    ...printer,
    name: cleanPrinterText(printer.name) || cleanPrinterText(printer.label) || textOf(printer.address),
  };
  for (const field of ['label', 'vendor', 'model'] as const) {
    if (!(field in clean)) continue;
    const text = cleanPrinterText(clean[field]);
    if (text) clean[field] = text;
    else delete clean[field];
  }
  return clean;
}

export const printerTextsChanged = (a: PrinterTexts, b: PrinterTexts): boolean =>
  (['name', 'label', 'vendor', 'model'] as const).some((field) => a[field] !== b[field]);
