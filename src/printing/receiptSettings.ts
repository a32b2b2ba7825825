import { type FieldKinds, isRecord, withKinds } from '../platform/outsideData.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../service/api.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { currentLocation } from '../session/authStore.ts';

const KEPT_KEY = 'pos_receipt_settings_v1';
/** No guest waits longer for the letterhead. */
const PRINT_TIMEOUT_MS = 2500;

/** What the location prints on its receipts, and what its registers do around them. */
export interface ReceiptSettings {
  /** Lines under the address. */
  bonHeader?: string | null;
  /** Lines at the end, in place of the thanks. */
  bonFooter?: string | null;
  /** A web address or a "data:" address. */
  logoUrl?: string | null;
  /** How dark a dot of the logo has to be to print; 128 when absent. */
  logoContrast?: number | null;
  /** Stands before every amount; "CHF" when absent. */
  currencyCode?: string | null;
  taxInformation?: string | null;
  /** The drawer opens after a sale. */
  openDrawerOnPrint?: boolean | null;
  /** The selling screen locks after so many seconds without a touch; 0 is never. */
  inactivityLockSec?: number | null;
  vatNumber?: string | null;
  locationAddress?: string | null;
  locationPhone?: string | null;
}

const KINDS: FieldKinds<ReceiptSettings> = {
  bonHeader: 'string',
  bonFooter: 'string',
  logoUrl: 'string',
  logoContrast: 'number',
  currencyCode: 'string',
  taxInformation: 'string',
  inactivityLockSec: 'number',
  vatNumber: 'string',
  locationAddress: 'string',
  locationPhone: 'string',
};

/** A letterhead that can be printed; null for anything that is no record. */
export const readReceiptSettings = (sent: unknown): ReceiptSettings | null =>
  isRecord(sent) ? withKinds(sent as ReceiptSettings, KINDS) : null;

/** The location's receipts go by these until the service gives others, also without network. */
export function keepReceiptSettings(settings: ReceiptSettings): void {
  storage.set(KEPT_KEY, JSON.stringify({ ...settings, keptFor: currentLocation() })).catch(() => {});
}

/** Null when the service does not give them. */
export async function fetchReceiptSettings(timeout?: number): Promise<ReceiptSettings | null> {
  try {
    const { data } = await api.get('/pos/receipt-settings', { ...(timeout && { timeout }) });
    const settings = readReceiptSettings(data);
    if (settings) keepReceiptSettings(settings);
    return settings;
  } catch {
    return null;
  }
}

/** For a receipt: as the service has them, or as it had them last. */
export async function lastReceiptSettings(): Promise<ReceiptSettings | null> {
  const fetched = useOfflineQueueStore.getState().isOnline ? await fetchReceiptSettings(PRINT_TIMEOUT_MS) : null;
  if (fetched) return fetched;
  const kept = await storage.getJson(KEPT_KEY);
  if (!isRecord(kept)) return null;
  // Earlier versions did not say whose they are.
  const { keptFor = currentLocation(), ...settings } = kept;
  return keptFor === currentLocation() ? readReceiptSettings(settings) : null;
}
