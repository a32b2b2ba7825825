import { storage } from '../platform/storage.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';

/*
 * What this register prints without being asked. Each register of a shop decides for itself, since they share printers.
 */

/** Where orders come from that the kitchen gets by itself: web and QR, the kiosk, tickets parked on other devices. */
export type AutoPrintChannel = 'online' | 'kiosk' | 'quindle';

/** The channel of an order's source; null for what staff sell here. */
export function autoPrintChannelForSource(source: string | null | undefined): AutoPrintChannel | null {
  if (source === 'POS_TICKET') return 'quindle';
  if (source === 'KIOSK') return 'kiosk';
  return source && ['WEB', 'ONLINE', 'QR'].includes(source) ? 'online' : null;
}

const LEGACY_KEY = 'pos_auto_print_incoming';
const channelKey = (channel: AutoPrintChannel) => `pos_auto_print_${channel}`;

/** Values that were read or set. They hold for this run, also when the disk would not take them. */
const held = new Map<string, boolean>();
let migrated: Promise<void> | undefined;

/** One switch stood for all channels once. */
async function migrateLegacySwitch(): Promise<void> {
  try {
    const legacy = await storage.get(LEGACY_KEY);
    if (legacy === null) return;
    for (const channel of ['online', 'kiosk', 'quindle'] as const)
      if ((await storage.get(channelKey(channel))) === null) await storage.set(channelKey(channel), legacy);
  } catch {
    // The channels then begin switched off.
  }
}

async function read(key: string, standard: boolean): Promise<boolean> {
  const known = held.get(key);
  if (known !== undefined) return known;
  const stored = await storage.get(key).catch(() => null);
  // Somebody may have set it meanwhile.
  const value = held.get(key) ?? (stored === null ? standard : stored === 'true');
  held.set(key, value);
  return value;
}

async function write(key: string, on: boolean): Promise<void> {
  held.set(key, on);
  await storage.set(key, String(on)).catch(() => {});
}

export async function getAutoPrintChannelEnabled(channel: AutoPrintChannel): Promise<boolean> {
  migrated ??= migrateLegacySwitch();
  await migrated;
  return read(channelKey(channel), false);
}
export const setAutoPrintChannelEnabled = (channel: AutoPrintChannel, on: boolean): Promise<void> =>
  write(channelKey(channel), on);

/** The customer receipt of orders that were paid elsewhere. */
export const getReceiptAutoPrintEnabled = (): Promise<boolean> => read('pos_auto_print_receipt', true);
export const setReceiptAutoPrintEnabled = (on: boolean): Promise<void> => write('pos_auto_print_receipt', on);

/** The customer receipt of each sale at this register. */
export const getPosReceiptAutoPrintEnabled = (): Promise<boolean> => read('pos_auto_print_pos_receipt', false);
export const setPosReceiptAutoPrintEnabled = (on: boolean): Promise<void> => write('pos_auto_print_pos_receipt', on);

/** What the card terminal gives the cardholder. */
export const getEftReceiptPrintEnabled = (): Promise<boolean> => read('pos_print_eft_receipt', true);
export const setEftReceiptPrintEnabled = (on: boolean): Promise<void> => write('pos_print_eft_receipt', on);

const MERCHANT_COPY_KEY = 'pos_print_eft_merchant_copy';

/** The card terminal's copy for the shop. Until somebody sets it, only jewellers get one. */
export async function getEftMerchantCopyPrintEnabled(): Promise<boolean> {
  const known = held.get(MERCHANT_COPY_KEY) ?? (await storage.get(MERCHANT_COPY_KEY).catch(() => null));
  if (known === null) return useFeaturesStore.getState().features.jewelryMode === true;
  return String(known) === 'true';
}
export const setEftMerchantCopyPrintEnabled = (on: boolean): Promise<void> => write(MERCHANT_COPY_KEY, on);

/** A receipt when a ticket is parked. */
export const getParkReceiptEnabled = (): Promise<boolean> => read('pos_print_park_receipt', false);
export const setParkReceiptEnabled = (on: boolean): Promise<void> => write('pos_print_park_receipt', on);
