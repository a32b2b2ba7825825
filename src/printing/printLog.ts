import { messageOf } from '../platform/errorMessage.ts';
import { api } from '../service/api.ts';
import { statusOf } from '../service/apiFailure.ts';
import type { OrderLine, OrderRecord } from '../service/orders/orderRecord.ts';
import { type PrinterConfig, printerLabel } from './printerStore.ts';

export type PrintKind = 'RECEIPT' | 'KITCHEN' | 'BAR' | 'REPRINT' | 'CUSTOMER_CANCEL';

export interface PrintOutcome {
  kind: PrintKind;
  printer: PrinterConfig;
  success: boolean;
  errorMessage?: string | null;
  /** What was printed, where that was not the whole order. */
  lines?: OrderLine[] | null;
}

const snapshotLine = (line: OrderLine) => ({
  productName: line.productName,
  quantity: line.quantity,
  unitBasePriceCents: line.unitBasePriceCents,
  lineGrossCents: line.lineGrossCents,
  note: line.note || null,
  optionsText: line.optionsText || null,
});

/** Tells the service what was printed where. It runs on by itself and never makes a print fail or wait. */
export function logPrint(order: OrderRecord, { kind, printer, success, errorMessage, lines }: PrintOutcome): void {
  if (!order.id) return;
  const body = {
    kind,
    printerName: printerLabel(printer) || null,
    success,
    errorMessage: errorMessage || null,
    itemsSnapshot: (lines ?? order.items ?? []).map(snapshotLine),
  };
  api
    .post(`/pos/orders/${encodeURIComponent(order.id)}/print-log`, body)
    .catch((error) =>
      console.warn('[print-log] Druck nicht protokolliert:', kind, statusOf(error) ?? messageOf(error)),
    );
}

/** Prints, and tells the service how that went. Rejects with the printer's failure. */
export async function printLogged(
  order: OrderRecord,
  job: Pick<PrintOutcome, 'kind' | 'printer' | 'lines'>,
  print: () => Promise<void>,
): Promise<void> {
  try {
    await print();
  } catch (error) {
    logPrint(order, { ...job, success: false, errorMessage: messageOf(error) });
    throw error;
  }
  logPrint(order, { ...job, success: true });
}
