import { storage } from '../../platform/storage.ts';

/** Customer and open receipts show surcharges, kitchen and order bons don't. */
export type PrintChannel = 'receipt' | 'kitchen';

const keyOf = (channel: PrintChannel): string => `pos_print_option_group_names_${channel}`;

/** Whether the names of option groups print; on until read or set. */
const enabled = new Map<PrintChannel, boolean>();

/** The switch as it is in memory, for whoever builds a printout. */
export const optionGroupNamesEnabledSync = (channel: PrintChannel): boolean => enabled.get(channel) ?? true;

export async function getOptionGroupNamesEnabled(channel: PrintChannel): Promise<boolean> {
  if (!enabled.has(channel)) {
    const stored = await storage.get(keyOf(channel)).catch(() => null);
    // Set meanwhile: that holds.
    if (!enabled.has(channel)) enabled.set(channel, stored !== 'false');
  }
  return optionGroupNamesEnabledSync(channel);
}

/** False when the device could not store it: then it holds until the register restarts. */
export async function setOptionGroupNamesEnabled(channel: PrintChannel, on: boolean): Promise<boolean> {
  enabled.set(channel, on);
  return storage.set(keyOf(channel), String(on)).then(
    () => true,
    () => false,
  );
}
