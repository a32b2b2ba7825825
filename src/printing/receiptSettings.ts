import { api } from '../session/api.ts';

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

/** Null when the service does not give them. */
export async function fetchReceiptSettings(): Promise<ReceiptSettings | null> {
  try {
    const { data } = await api.get('/pos/receipt-settings');
    return typeof data === 'object' ? data : null;
  } catch {
    return null;
  }
}
