import { joinBytes } from '../../platform/bytes.ts';
import { asBitmapIfWanted } from '../bitmap/asBitmapIfWanted.ts';
import { type PrinterConfig, printerLabel } from '../printerStore.ts';
import { heedPrinter } from '../printerTrouble.ts';
import { printBluetooth } from './bluetoothPrinter.ts';
import { getBuiltinPrinter, printSunmi } from './builtinPrinter.ts';
import { answersOnNetwork, printNetwork } from './networkPrinter.ts';
import { isUsbPrinterPlugged, printUSB } from './usbPrinter.ts';

/** The last job of each device that takes one at a time. */
const lastJobs = new Map<string, Promise<unknown>>();

async function inTurn(device: string, print: () => Promise<void>): Promise<void> {
  const job = (lastJobs.get(device) ?? Promise.resolve()).then(print);
  lastJobs.set(
    device,
    job.catch(() => {}),
  );
  return job;
}

/** Hands finished bytes to the printer as they are. */
export const sendPayload = (printer: PrinterConfig, bytes: Uint8Array, onWritten?: () => void): Promise<void> =>
  heedPrinter(printerLabel(printer), () => send(printer, bytes, onWritten));

async function send({ type, address }: PrinterConfig, bytes: Uint8Array, onWritten?: () => void): Promise<void> {
  switch (type) {
    case 'network':
      return printNetwork(address, bytes, onWritten);
    case 'bluetooth':
      return inTurn(`bluetooth ${address}`, () => printBluetooth(address, bytes));
    case 'sunmi':
      return inTurn('sunmi', () => printSunmi(bytes));
    case 'usb':
      // The module prints on the printer that it connected last, so a receipt would come out in the kitchen.
      return inTurn('usb', () => printUSB(address, bytes));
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
