// Printers that no network reaches: one at the register's USB port, one over Bluetooth. The register finds them through the
// modules of a device's maker.
import type { FastifyInstance } from 'fastify';
import type { MakersModule } from '../makersModules.ts';
import { showPrinter } from '../printers.ts';
import type { Shop } from '../shop.ts';
import { PrinterDevice } from './device.ts';

const USB_NAME = 'usb/001/004';

const usbModule = (printer: PrinterDevice): MakersModule => ({
  getDeviceList: () =>
    printer.troubles.has('unplugged')
      ? []
      : [{ vendorId: 1305, productId: 3, name: printer.model, deviceName: USB_NAME }],
  connect: (deviceName: string) => {
    if (deviceName !== USB_NAME || printer.troubles.has('unplugged')) throw new Error('USB device not found');
  },
  printRawData: (base64: string) => printer.take(Buffer.from(base64, 'base64')),
});

/** What a connection brings prints once it ends. */
function bluetoothModule(printer: PrinterDevice): MakersModule {
  let received: Buffer[] = [];
  return {
    devices: () => (printer.troubles.has('unplugged') ? [] : [{ id: printer.address, name: printer.model }]),
    connect: () => {
      if (printer.troubles.has('unplugged')) throw new Error('Bluetooth device not found');
      received = [];
    },
    write: (base64: string) => void received.push(Buffer.from(base64, 'base64')),
    cancel: () => printer.take(Buffer.concat(received.splice(0))),
  };
}

/** Its answers are no plain values, so this part lives in the page. */
const bluetoothCentral = `{
  const { devices, connect, write, cancel } = globalThis.BluetoothPrinter;
  const services = [{ uuid: '18f0', characteristics: [{ uuid: '0000ff02-0000-1000-8000-00805f9b34fb', writable: true }] }];
  globalThis.BluetoothCentral = {
    requestPermissions: async () => true,
    scan: (found, failed, ended) => {
      devices().then((all) => { all.forEach(found); ended(); }).catch(failed);
      return () => {};
    },
    connect: async () => {
      await connect();
      return {
        services: async () => services,
        write: (service, characteristic, bytes) => write(btoa(String.fromCharCode(...bytes))),
        cancel,
      };
    },
  };
}`;

/** Answers the scripts that a page needs besides those of the modules. */
export function serveNearbyPrinters(app: FastifyInstance, shop: Shop): Record<string, string> {
  const sleep = (ms: number) => shop.sleep(ms);
  const usb = new PrinterDevice(USB_NAME, 'mC-Print3', sleep);
  const bluetooth = new PrinterDevice('66:32:8D:F1:04:AC', 'SM-L200', sleep);
  showPrinter(app, shop, { id: 'usb', label: 'USB' }, usb);
  showPrinter(app, shop, { id: 'bluetooth', label: 'Bluetooth' }, bluetooth);
  Object.assign(shop.makersModules, { USBPrinterModule: usbModule(usb), BluetoothPrinter: bluetoothModule(bluetooth) });
  return { 'BluetoothCentral.js': bluetoothCentral };
}
