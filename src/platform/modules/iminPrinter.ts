import { deviceModule } from './deviceModule.ts';

/** What became of a pulse to the cash drawer; any other text counts as "unavailable". */
export interface CashBoxAnswer {
  mainboard?: string;
  mainboardDetail?: string;
  printService?: string;
  printServiceDetail?: string;
}

/** The receipt printer and the drawer port of an iMin register. */
export interface IminPrinterModule {
  /** "NOT_FOUND", "ERROR", "UNKNOWN", "OFFLINE", or any text when ready. */
  getPrinterStatus(): Promise<string>;
  /** Prints ESC/POS bytes given as Base64; rejects when it cannot. */
  printRawData(base64: string): Promise<unknown>;
  /** Pulses the drawer through the mainboard and through the print service. */
  openCashBox?(): Promise<CashBoxAnswer>;
  openDrawer?(): Promise<unknown>;
}

export const iminPrinter = deviceModule<IminPrinterModule>('IminPrinterModule');
