import { storage } from '../platform/storage.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';

/*
 * What this register prints by itself. The registers of a location share their printers, so each has its own switches.
 */

interface PrintSwitch {
  get: () => Promise<boolean>;
  /** Holds until the register restarts when the device cannot store it. */
  set: (on: boolean) => Promise<void>;
}

/** A switch that is kept on the device; while nothing is stored, it is as `unset` says. */
function printSwitch(key: string, unset: () => boolean, prepare = async () => {}): PrintSwitch {
  let known: boolean | undefined;
  return {
    get: async () => {
      if (known !== undefined) return known;
      await prepare();
      const stored = await storage.get(key).catch(() => null);
      // Set meanwhile: that holds.
      if (stored !== null) known ??= stored === 'true';
      return known ?? unset();
    },
    set: async (on) => {
      known = on;
      await storage.set(key, String(on)).catch(() => {});
    },
  };
}

const on = () => true;
const off = () => false;

/** Where an order comes in; "quindle" are tickets parked on other devices. */
export type AutoPrintChannel = 'online' | 'kiosk' | 'quindle';

/** Earlier versions had one switch for all channels. */
const LEGACY_KEY = 'pos_auto_print_incoming';
const channelKey = (channel: AutoPrintChannel): string => `pos_auto_print_${channel}`;
let migration: Promise<void> | undefined;

async function migrate(): Promise<void> {
  const legacy = await storage.get(LEGACY_KEY).catch(() => null);
  if (legacy === null) return;
  for (const channel of ['online', 'kiosk', 'quindle'] as const) {
    const key = channelKey(channel);
    try {
      if ((await storage.get(key)) === null) await storage.set(key, legacy);
    } catch {
      return;
    }
  }
}

const channelSwitch = (channel: AutoPrintChannel): PrintSwitch =>
  printSwitch(channelKey(channel), off, () => {
    migration ??= migrate();
    return migration;
  });
const channels = { online: channelSwitch('online'), kiosk: channelSwitch('kiosk'), quindle: channelSwitch('quindle') };

/** Kitchen bons of orders that come in here. */
export const getAutoPrintChannelEnabled = (channel: AutoPrintChannel): Promise<boolean> => channels[channel].get();
export const setAutoPrintChannelEnabled = (channel: AutoPrintChannel, on: boolean): Promise<void> =>
  channels[channel].set(on);

/** The customer receipt of paid online and kiosk orders. */
export const { get: getReceiptAutoPrintEnabled, set: setReceiptAutoPrintEnabled } = printSwitch(
  'pos_auto_print_receipt',
  on,
);

/** The customer receipt of each sale at this register. */
export const { get: getPosReceiptAutoPrintEnabled, set: setPosReceiptAutoPrintEnabled } = printSwitch(
  'pos_auto_print_pos_receipt',
  off,
);

/** A receipt for tickets that are parked. */
export const { get: getParkReceiptEnabled, set: setParkReceiptEnabled } = printSwitch('pos_print_park_receipt', off);

/** The card terminal's receipt for the guest. */
export const { get: getEftReceiptPrintEnabled, set: setEftReceiptPrintEnabled } = printSwitch(
  'pos_print_eft_receipt',
  on,
);

/** The card terminal's receipt for the shop; jewellers keep it unless they say otherwise. */
export const { get: getEftMerchantCopyPrintEnabled, set: setEftMerchantCopyPrintEnabled } = printSwitch(
  'pos_print_eft_merchant_copy',
  () => useFeaturesStore.getState().features.jewelryMode === true,
);
