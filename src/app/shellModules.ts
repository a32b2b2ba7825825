import { bluetoothCentral } from '../platform/bluetoothCentral.ts';
import { customerDisplayModule } from '../platform/customerDisplay.ts';
import type { DeviceModule } from '../platform/deviceModule.ts';
import { iminPrinter } from '../platform/iminPrinter.ts';
import { pushMessaging } from '../platform/pushMessaging.ts';
import { soundModule } from '../platform/sound.ts';
import { sunmiPrinter } from '../platform/sunmiPrinter.ts';
import { usbPrinter } from '../platform/usbPrinter.ts';

const places = {
  BluetoothCentral: bluetoothCentral,
  CustomerDisplayModule: customerDisplayModule,
  IminPrinterModule: iminPrinter,
  PushMessagingModule: pushMessaging,
  SoundModule: soundModule,
  SunmiPrinterModule: sunmiPrinter,
  USBPrinterModule: usbPrinter,
};

/** What a shell offers, by the names above; each has the interface that its file in `src/platform/` describes. */
export type ShellModules = {
  [Name in keyof typeof places]?: (typeof places)[Name] extends Pick<DeviceModule<infer Module>, 'register'>
    ? Module
    : never;
};

declare global {
  /** A shell around the page sets this before the page starts. */
  var deviceModules: ShellModules | undefined;
}

/** Takes over the modules of the device's maker. */
export function registerShellModules(): void {
  for (const [name, module] of Object.entries(globalThis.deviceModules ?? {}))
    (places as Record<string, DeviceModule<unknown>>)[name]?.register(module);
}
