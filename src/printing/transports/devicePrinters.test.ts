import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { fromBase64 } from '../../platform/bytes.ts';
import { setClock } from '../../platform/clock.ts';
import { type BluetoothService, bluetoothCentral } from '../../platform/modules/bluetoothCentral.ts';
import { iminPrinter } from '../../platform/modules/iminPrinter.ts';
import { sunmiPrinter } from '../../platform/modules/sunmiPrinter.ts';
import { usbPrinter } from '../../platform/modules/usbPrinter.ts';
import { PrinterManager } from '../printerManager.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { resetBuiltinPrinter } from './builtinPrinter.ts';

/** What each stand-in was sent. */
let printed: Uint8Array[] = [];
/**
 * `void` drops the new length that `push` returns, so the promise resolves with nothing.
 */
const taking = async (base64: string) => void printed.push(fromBase64(base64));
const builtin = (status: string) => ({ getPrinterStatus: async () => status, printRawData: taking });
const printer = (type: PrinterConfig['type'], address = ''): PrinterConfig => ({ id: type, type, name: type, address });

const init = Uint8Array.of(27, 64, 65);
/**
 * What iMin gets for `init`: five more bytes between the 27, 64 and the 65.
 */
const singleByteInit = Uint8Array.of(27, 64, 28, 46, 27, 82, 0, 65);

beforeEach(() => {
  printed = [];
  resetBuiltinPrinter();
  for (const module of [iminPrinter, sunmiPrinter, usbPrinter, bluetoothCentral]) module.register(undefined);
});
afterEach(() => setClock());

// In the first row both modules report a printer, which shows that iMin wins. In the second,
// NOT_FOUND passes the job on to Sunmi, and the bytes arrive unchanged.
test.each([
  ['an iMin register', 'NORMAL', 'NORMAL', singleByteInit, true],
  ['a Sunmi register', 'NOT_FOUND', 'NORMAL', init, false],
])('%s prints on the printer within', async (_name, iminStatus, sunmiStatus, bytes, isImin) => {
  iminPrinter.register(builtin(iminStatus));
  sunmiPrinter.register(builtin(sunmiStatus));
  await PrinterManager.printRaw(printer('sunmi'), init);
  expect(printed).toEqual([bytes]);
  expect([await PrinterManager.builtinIsImin(), await PrinterManager.isSunmiDevice()]).toEqual([isImin, true]);
});

test('a register without a printer of its own, without USB or Bluetooth says so', async () => {
  const print = (type: PrinterConfig['type']) => PrinterManager.printRaw(printer(type), init);
  await expect(print('sunmi')).rejects.toThrow('Sunmi-Druckermodul nicht verfügbar');
  await expect(print('usb')).rejects.toThrow('USB-Druckermodul nicht verfügbar');
  await expect(print('bluetooth')).rejects.toThrow('Bluetooth: Drucken fehlgeschlagen.');
  // The cast gets a type past the compiler that `send` has no case for.
  await expect(print('fax' as 'usb')).rejects.toThrow('Unsupported printer type: fax');
  expect([await PrinterManager.discoverUSB(), await PrinterManager.discoverBluetooth()]).toEqual([[], []]);
});

test('a USB printer prints once the user has allowed it; a second job waits with the first', async () => {
  setClock(quickClock(100));
  let allowed = false;
  let questions = 0;
  usbPrinter.register({
    // The control character is there to be dropped from the name: 'TM 20' is expected below.
    // Vendor 4 and product 7 make the id usb_4_7, and `deviceName` becomes the address.
    getDeviceList: async () => [{ vendorId: 4, productId: 7, name: 'TM\u0007 20', deviceName: 'bus/1' }],
    connect: async () => {
      if (allowed) return;
      questions++;
      throw Object.assign(new Error('asking'), { code: 'USB_PERMISSION' });
    },
    hasPermission: async () => allowed,
    printRawData: taking,
  });
  const [found] = await PrinterManager.discoverUSB();
  expect(found).toEqual({ id: 'usb_4_7', type: 'usb', name: 'TM 20', address: 'bus/1' });

  const usb = printer('usb', 'bus/1');
  const first = PrinterManager.printRaw(usb, init);
  // The second job must come while the first is still waiting for permission, so the test holds
  // until the question has been asked.
  await vi.waitFor(() => expect(questions).toBe(1));
  const second = PrinterManager.printRaw(usb, init);
  setTimeout(() => {
    allowed = true;
  }, 20);
  await Promise.all([first, second]);
  // Both jobs printed after a single question: no job called `connect` again before permission was
  // there.
  expect([printed.length, questions]).toEqual([2, 1]);

  allowed = false;
  await expect(PrinterManager.printRaw(usb, init)).rejects.toThrow('USB-Berechtigung wird angefragt.');
  // A probe only needs the printer to be plugged in. 'bus/1' is listed and counts although
  // permission is gone; 'bus/2' is not listed.
  expect([await PrinterManager.quickProbe(usb), await PrinterManager.quickProbe(printer('usb', 'bus/2'))]).toEqual([
    true,
    false,
  ]);
});

test('jobs for two USB printers do not end up on the same one', async () => {
  let connected = '';
  const papers: string[] = [];
  usbPrinter.register({
    getDeviceList: async () => [],
    connect: async (device) => {
      if (device === 'unplugged') throw new Error('no such device');
      connected = device;
      // The gap in which jobs could mix: if the kitchen job connected during these 5 ms, the
      // counter's text would be recorded as 'kitchen counter'.
      await new Promise((resolve) => setTimeout(resolve, 5));
    },
    printRawData: async (base64) => void papers.push(`${connected} ${atob(base64)}`),
  });
  const print = (device: string) => PrinterManager.printRaw(printer('usb', device), new TextEncoder().encode(device));
  await Promise.all([print('counter'), print('kitchen')]);
  await expect(print('unplugged')).rejects.toThrow('no such device');
  expect(papers).toEqual(['counter counter', 'kitchen kitchen']);
});

test('a Bluetooth printer gets its bytes in pieces at the characteristic for them', async () => {
  const characteristic = (uuid: string, writable = true) => ({ uuid, writable });
  const other = characteristic('00002a00-0000-1000-8000-00805f9b34fb');
  const preferred = characteristic('0000fff2-0000-1000-8000-00805f9b34fb');
  let services: BluetoothService[] = [];
  let cancelled = 0;
  let written: [string, number][] = [];
  bluetoothCentral.register({
    requestPermissions: async () => false,
    scan: () => () => {},
    connect: async () => ({
      services: async () => services,
      write: async (_service, uuid, bytes) => void written.push([uuid, bytes.length]),
      cancel: async () => {
        // Fails each time, to show that a failed goodbye neither spoils a printed job nor hides
        // the error of a failed one.
        cancelled++;
        throw new Error('gone already');
      },
    }),
  });
  const print = async (...characteristics: (typeof other)[]) => {
    written = [];
    // Each characteristic gets a service of its own, so the choice has to look across services.
    services = characteristics.map((entry, at) => ({ uuid: `${at}`, characteristics: [entry] }));
    await PrinterManager.printRaw(printer('bluetooth', 'AA:BB'), new Uint8Array(1300));
    return written;
  };
  // 1300 bytes make two full pieces of 512 and a rest of 276. The preferred characteristic wins
  // although it comes second and is written in small letters.
  expect(await print(other, preferred)).toEqual([512, 512, 276].map((length) => [preferred.uuid, length]));
  expect((await print(characteristic('x', false), other))[0]).toEqual([other.uuid, 512]);
  await expect(print(characteristic('x', false))).rejects.toThrow('Kein beschreibbares Merkmal');
  // Three jobs, three cancels: the one that found nothing to write to closed its connection as
  // well.
  expect(cancelled).toBe(3);
  expect(await PrinterManager.discoverBluetooth()).toEqual([]);
});

test('a Bluetooth search that knows its end does not wait for more', async () => {
  // One device to keep, one without a name and one repeated: a single printer is left.
  const devices = [{ id: 'AA:BB', name: 'SM-L200' }, { id: 'CC:DD' }, { id: 'AA:BB', name: 'SM-L200' }];
  bluetoothCentral.register({
    requestPermissions: async () => true,
    scan: (found, _failed, ended) => {
      devices.forEach(found);
      // Ends the scan before `scan` has even returned its stop function.
      ended();
      return () => {};
    },
    connect: () => Promise.reject(new Error('not asked for')),
  });
  expect(await PrinterManager.discoverBluetooth()).toEqual([{ type: 'bluetooth', name: 'SM-L200', address: 'AA:BB' }]);
});
