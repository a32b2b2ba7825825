/*
 * Finds Bluetooth LE printers and sends them receipt bytes. The id that a search returns as
 * `address` is what a job later connects to. Each job opens its own connection, picks a writable
 * characteristic, writes in pieces and cancels the connection. A search in trouble gives what it
 * has, at worst nothing; a job rejects.
 */
import { after } from '../../platform/clock.ts';
import {
  type BluetoothCentral,
  type BluetoothService,
  bluetoothCentral,
} from '../../platform/modules/bluetoothCentral.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import type { FoundPrinter } from '../printerStore.ts';
import { printFailureText } from '../printText.ts';

const SCAN_MS = 8000;
const CONNECT_LIMIT_MS = 10000;
const PIECE_BYTES = 512;

/** Where the common receipt printers take their bytes. */
const PREFERRED_CHARACTERISTICS = [
  '49535343-8841-43F4-A8D4-ECBE34729BB3',
  'BEF8D6C9-9C21-4C9E-B632-BD58C1009F9F',
  '0000FF02-0000-1000-8000-00805F9B34FB',
  '0000FFF2-0000-1000-8000-00805F9B34FB',
];

const scanPrinters = (central: BluetoothCentral): Promise<FoundPrinter[]> =>
  new Promise((resolve) => {
    const found = new Map<string, FoundPrinter>();
    // `end` can run before `scan` has returned, so it needs something to call until then. For the
    // same reason the timer is set before the scan starts.
    let stopScan = () => {};
    const end = () => {
      stopTimer();
      stopScan();
      resolve([...found.values()]);
    };
    const stopTimer = after(SCAN_MS, end);
    stopScan = central.scan(
      ({ id, name }) => {
        // A device without a name is not remembered, so it still gets in once it is reported with
        // one.
        if (name && !found.has(id)) found.set(id, { type: 'bluetooth', name, address: id });
      },
      (error) => {
        console.warn('BLE scan error:', error);
        end();
      },
      end,
    );
  });

/** Named Bluetooth LE devices around the register; none when it has no Bluetooth for the register to use. */
export async function discoverBluetooth(): Promise<FoundPrinter[]> {
  // A scan disturbs card readers.
  if (isCardPaymentActive()) {
    console.log('BT scan skipped: card payment in progress');
    return [];
  }
  try {
    const central = bluetoothCentral.get();
    if (!central) return [];
    if (await central.requestPermissions()) return await scanPrinters(central);
    console.warn('BT permissions not granted');
  } catch (error) {
    console.warn('BT scan failed:', error);
  }
  return [];
}

function inputOf(services: BluetoothService[]): { service: string; characteristic: string } | undefined {
  const writable = services.flatMap(({ uuid: service, characteristics }) =>
    characteristics.filter((entry) => entry.writable).map(({ uuid: characteristic }) => ({ service, characteristic })),
  );
  // Among several preferred ones the device's order decides, not that of the list. The list is in
  // capitals, so the device's UUID is turned into capitals first.
  return (
    writable.find(({ characteristic }) => PREFERRED_CHARACTERISTICS.includes(characteristic.toUpperCase())) ??
    writable[0]
  );
}

export async function printBluetooth(deviceId: string, bytes: Uint8Array): Promise<void> {
  const central = bluetoothCentral.get();
  // A register without Bluetooth.
  if (!central)
    throw new Error(`${printFailureText('printer_conn_bluetooth')}: ${printFailureText('printer_err_failed')}`);
  // Outside the `try`: when this fails there is no connection to cancel.
  const connection = await central.connect(deviceId, CONNECT_LIMIT_MS);
  try {
    const input = inputOf(await connection.services());
    if (!input) throw new Error(printFailureText('printer_err_bt_no_char'));
    for (let at = 0; at < bytes.length; at += PIECE_BYTES)
      await connection.write(input.service, input.characteristic, bytes.subarray(at, at + PIECE_BYTES));
  } finally {
    // A rejection here would replace the outcome of the job, even turn a printed receipt into a
    // failure.
    await connection.cancel().catch(() => {});
  }
}
