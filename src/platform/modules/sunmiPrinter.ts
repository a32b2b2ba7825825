import { deviceModule } from './deviceModule.ts';

/** The receipt printer within a Sunmi register. */
export interface SunmiPrinterModule {
  /** "NOT_FOUND", "ERROR", "UNKNOWN", "OFFLINE", or any text when ready. */
  getPrinterStatus(): Promise<string>;
  /** Prints ESC/POS bytes given as Base64; rejects when it cannot. */
  printRawData(base64: string): Promise<unknown>;
  openDrawer?(): Promise<unknown>;
}

export const sunmiPrinter = deviceModule<SunmiPrinterModule>('SunmiPrinterModule');
