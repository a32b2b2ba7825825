import { fromBase64 } from '../bytes.ts';
import { deviceModule } from './deviceModule.ts';

export interface UsbPrinterDevice {
  vendorId: number;
  productId: number;
  name?: string | null;
  deviceName: string;
}

export interface USBPrinterModule {
  getDeviceList(): Promise<UsbPrinterDevice[] | null | undefined>;
  /** Rejects with the code "USB_PERMISSION" while the user has not allowed the device, and asks for it. */
  connect(deviceName: string): Promise<unknown>;
  hasPermission?(deviceName: string): Promise<boolean>;
  /** Prints ESC/POS bytes given as Base64 on the connected device. */
  printRawData(base64: string): Promise<unknown>;
  /** Lets the user allow a device, without which it is not listed; only right after a tap. */
  chooseDevice?(): Promise<unknown>;
}

const PRINTER_CLASS = 7;

const nameOf = ({ vendorId, productId, serialNumber }: USBDevice): string =>
  [vendorId, productId, serialNumber].filter(Boolean).join('_');

/** The way into a printer: its interface and the endpoint that takes bytes. */
function inputOf({ configuration }: USBDevice): { interfaceNumber: number; endpointNumber: number } | undefined {
  for (const { interfaceNumber, alternate } of configuration?.interfaces ?? []) {
    const endpoint = alternate.endpoints.find(({ direction, type }) => direction === 'out' && type === 'bulk');
    if (alternate.interfaceClass === PRINTER_CLASS && endpoint)
      return { interfaceNumber, endpointNumber: endpoint.endpointNumber };
  }
  return undefined;
}

/** The browser engine's USB. It lists only devices that the user once allowed. */
function browserUsbPrinter(usb: USB): USBPrinterModule {
  let connected: { device: USBDevice; endpointNumber: number } | undefined;
  return {
    chooseDevice: () => usb.requestDevice({ filters: [{ classCode: PRINTER_CLASS }] }),
    getDeviceList: async () =>
      (await usb.getDevices()).map((device) => ({
        vendorId: device.vendorId,
        productId: device.productId,
        name: device.productName,
        deviceName: nameOf(device),
      })),
    connect: async (deviceName) => {
      // Without this a job for a missing printer would come out of the one before.
      connected = undefined;
      const device = (await usb.getDevices()).find((entry) => nameOf(entry) === deviceName);
      if (!device) throw new Error('USB printer is not plugged in or not allowed');
      if (!device.opened) await device.open();
      if (!device.configuration) await device.selectConfiguration(1);
      const input = inputOf(device);
      if (!input) throw new Error('USB device takes no print data');
      await device.claimInterface(input.interfaceNumber);
      connected = { device, endpointNumber: input.endpointNumber };
    },
    printRawData: async (base64) => {
      if (!connected) throw new Error('USB printer is not connected');
      const { status } = await connected.device.transferOut(connected.endpointNumber, fromBase64(base64));
      if (status !== 'ok') throw new Error(`USB transfer: ${status}`);
    },
  };
}

const registered = deviceModule<USBPrinterModule>('USBPrinterModule');
let browserModule: USBPrinterModule | undefined;

/** USB printers: the shell's module, else the browser engine's USB where it has one. */
export const usbPrinter = {
  get(): USBPrinterModule | undefined {
    const usb = globalThis.navigator?.usb;
    if (usb) browserModule ??= browserUsbPrinter(usb);
    return registered.get() ?? browserModule;
  },
  register: registered.register,
};
