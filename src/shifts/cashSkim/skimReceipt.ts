import { formatPrintDateTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { printText } from '../../printing/printText.ts';

const SIGNATURE = '_'.repeat(20);

/** Paper that goes with the money and is signed. Nothing follows from a slip that does not print. */
export async function printSkimReceipt(
  amountCents: number,
  note: string,
  { at, takenBy }: { at: number; takenBy: string },
): Promise<void> {
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!printer) return;
  const slip = new PrintoutBuilder()
    .init()
    .align('center')
    .boldLine(printText('cash_skim_slip_title'), 'tall')
    .line(formatPrintDateTime(new Date(at), PAPER_LOCALE))
    .separator('=')
    .align('left')
    .field('amount', formatChf(amountCents))
    .field('cash_skim_slip_by', takenBy);
  if (note) slip.field('note', note);
  slip
    .separator('-')
    .line(printText('cash_skim_slip_booked'))
    .feed(2)
    .line(`${printText('cash_skim_slip_signature')}: ${SIGNATURE}`)
    .feed(4)
    .cut();
  await PrinterManager.printRaw(printer, slip.toBuffer()).catch(() => {});
}
