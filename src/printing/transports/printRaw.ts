import { joinBytes } from '../../platform/bytes.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { printBluetooth } from './bluetoothPrinter.ts';
import { getBuiltinPrinter, printSunmi } from './builtinPrinter.ts';
import { answersOnNetwork, printNetwork } from './networkPrinter.ts';
import { isUsbPrinterPlugged, printUSB } from './usbPrinter.ts';

/** Printers print text until the register can draw their jobs. */
export const asBitmapIfWanted = async (_printer: PrinterConfig, bytes: Uint8Array): Promise<Uint8Array> => bytes;

/** Hands finished bytes to the printer as they are. */
export async function sendPayload(
  { type, address }: PrinterConfig,
  bytes: Uint8Array,
  onWritten?: () => void,
): Promise<void> {
  switch (type) {
    case 'network':
      return printNetwork(address, bytes, onWritten);
    case 'bluetooth':
      return printBluetooth(address, bytes);
    case 'sunmi':
      return printSunmi(bytes);
    case 'usb':
      return printUSB(address, bytes);
    default:
      throw new Error(`Unsupported printer type: ${type}`);
  }
}

/**
 * The road of every print job; resolves when the printer has taken it. Where that takes longer than handing over the
 * bytes, `onWritten` is called in between.
 */
export const printRaw = async (printer: PrinterConfig, bytes: Uint8Array, onWritten?: () => void): Promise<void> =>
  sendPayload(printer, await asBitmapIfWanted(printer, bytes), onWritten);

/** Several jobs in one transmission. */
export async function printRawJobs(printer: PrinterConfig, jobs: Uint8Array[]): Promise<void> {
  if (jobs.length === 0) return;
  const payloads: Uint8Array[] = [];
  for (const job of jobs) payloads.push(await asBitmapIfWanted(printer, job));
  await sendPayload(printer, joinBytes(payloads));
}

/** Whether the printer answers; a Bluetooth printer counts as there without being asked. */
export async function quickProbe({ type, address }: PrinterConfig): Promise<boolean> {
  switch (type) {
    case 'network':
      return answersOnNetwork(address);
    case 'usb':
      return isUsbPrinterPlugged(address);
    case 'sunmi': {
      const status = await (await getBuiltinPrinter())?.getPrinterStatus().catch(() => undefined);
      return status !== undefined && status !== 'NOT_FOUND' && status !== 'OFFLINE';
    }
    default:
      return true;
  }
}
