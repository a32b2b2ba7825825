import { useLanguageStore } from '../../i18n/languageStore.ts';
import { toBase64 } from '../../platform/bytes.ts';
import { type USBPrinterModule, usbPrinter } from '../../platform/modules/usbPrinter.ts';
import type { FoundPrinter } from '../printerStore.ts';
import { cleanPrinterName } from '../printerTexts.ts';
import { printFailureText } from '../printText.ts';
import { pendingUsbPermission, waitForUsbPermission } from './usbPermission.ts';

export async function discoverUSB(): Promise<FoundPrinter[]> {
  const module = usbPrinter.get();
  if (!module) return [];
  try {
    // Refused where nobody has just tapped, or when the user chooses none: then the devices allowed earlier are listed.
    await module.chooseDevice?.().catch(() => {});
    const { t } = useLanguageStore.getState();
    return ((await module.getDeviceList()) ?? []).map(({ vendorId, productId, name, deviceName }) => ({
      id: `usb_${vendorId}_${productId}`,
      type: 'usb',
      name: cleanPrinterName(name, t('printer_usb')),
      address: deviceName,
    }));
  } catch (error) {
    console.warn('[Drucker] USB-Geräteliste nicht lesbar:', error);
    return [];
  }
}

/** The device that the module connected last, and on which it prints. */
let connected: string | undefined;

/** False while the user has not allowed the device. After any other failure the module may still be connected to it. */
async function connect(module: USBPrinterModule, deviceName: string): Promise<boolean> {
  try {
    await module.connect(deviceName);
    connected = deviceName;
  } catch (error) {
    const { code, message } = error as { code?: unknown; message?: unknown };
    if (code === 'USB_PERMISSION') return false;
    console.warn('[PrinterManager] USB connect:', message);
    // The job would come out of another printer.
    if (connected !== undefined && connected !== deviceName) throw error;
  }
  return true;
}

export async function printUSB(deviceName: string, bytes: Uint8Array): Promise<void> {
  const module = usbPrinter.get();
  if (!module) throw new Error(printFailureText('printer_err_usb_unavailable'));
  await pendingUsbPermission(deviceName);
  if (!(await connect(module, deviceName))) {
    const allowed =
      module.hasPermission !== undefined &&
      (await waitForUsbPermission(deviceName, async () => module.hasPermission?.(deviceName) ?? false));
    if (!allowed || !(await connect(module, deviceName)))
      throw new Error(printFailureText('printer_err_usb_permission'));
  }
  await module.printRawData(toBase64(bytes));
}

export async function isUsbPrinterPlugged(deviceName: string): Promise<boolean> {
  const devices = await usbPrinter
    .get()
    ?.getDeviceList()
    .catch(() => []);
  return devices?.some((device) => device.deviceName === deviceName) ?? false;
}
