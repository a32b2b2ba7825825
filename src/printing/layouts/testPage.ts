import { now } from '../../platform/clock.ts';
import { ESCPOSBuilder } from '../escposBuilder.ts';
import { type PrinterConfig, printerLabel } from '../printerStore.ts';
import { printText } from '../printText.ts';
import { toPrintable } from '../reportLines.ts';
import { printRaw } from '../transports/printRaw.ts';

/** Prints what the register knows of the printer, so that staff see which one it is and that it works. */
export async function testPrint(printer: PrinterConfig): Promise<void> {
  const row = (key: string, value: string) => `${printText(key)}: ${value}`;
  const page = new ESCPOSBuilder()
    .init()
    .align('center')
    .large(true)
    .line('Velnora POS')
    .large(false)
    .line(printText('printer_test_title'))
    .separator('=')
    .align('left')
    .line(row('printer_label_name', toPrintable(printerLabel(printer))))
    .line(row('printer_test_type', printer.type))
    .line(row('printer_test_address', toPrintable(printer.address)))
    .line(row('printer_test_date', toPrintable(new Date(now()).toLocaleString())))
    .separator('=')
    .align('center')
    .line(printText('printer_test_works'))
    .feed(3)
    .cut();
  await printRaw(printer, page.toBuffer());
}
