import { storage } from '../platform/storage.ts';

const ADDRESS_KEY = 'pos_label_printer_address';

/** Where the printer for product labels is; empty without one. */
export const getLabelPrinterAddress = async (): Promise<string> =>
  (await storage.get(ADDRESS_KEY).catch(() => null)) ?? '';

export async function setLabelPrinterAddress(address: string): Promise<void> {
  await storage.set(ADDRESS_KEY, address.trim()).catch(() => {});
}
