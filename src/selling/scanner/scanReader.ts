import { linkedCustomerNumber } from '../../loyalty/loyaltyCustomer.ts';
import { after, type Stop } from '../../platform/clock.ts';
import { extractScannedCode, looksLikeScannedCode } from '../../shop/products/scannedCodes.ts';

export interface ScanReceivers {
  /** Takes a product code: the digits of the scan. That of a gift card or another document comes whole. */
  onScan: (code: string) => void;
  /** Takes the customer number in a customer's QR code. */
  onCustomerScan?: ((customerNumber: string) => void) | undefined;
  /** The shortest scan that counts, before and after its digits are taken out. */
  minLength?: number | undefined;
  /** A longer pause between two keys, in milliseconds, begins a new scan. */
  maxTimeBetweenKeys?: number | undefined;
}

/** A scan that ends without Enter is taken after this time. */
const FLUSH_MS = 100;

/** Tells the bursts of keys that a scanner types from typing by hand. */
export function createScanReader({ onScan, onCustomerScan, minLength = 4, maxTimeBetweenKeys = 50 }: ScanReceivers) {
  let typed = '';
  let lastKeyAt = 0;
  let stopFlush: Stop = () => {};

  function reset(): void {
    stopFlush();
    typed = '';
  }

  function flush(): void {
    const scan = typed;
    reset();
    if (scan.length < minLength) return;
    const customer = linkedCustomerNumber(scan);
    if (customer && onCustomerScan) {
      onCustomerScan(customer);
      return;
    }
    // The digits in a gift card's code may be those of a product.
    const code = looksLikeScannedCode(scan) ? extractScannedCode(scan) : scan.replace(/\D/g, '');
    if (code.length >= minLength) onScan(code);
  }

  /** Takes a key by its name and the time in milliseconds at which it came. */
  function takeKey(key: string, at: number): void {
    if (key === 'Enter' || key === '\n' || key === '\r') {
      flush();
      return;
    }
    if (key.length > 1) return;
    if (at - lastKeyAt > maxTimeBetweenKeys) typed = '';
    lastKeyAt = at;
    typed += key;
    stopFlush();
    stopFlush = after(FLUSH_MS, flush);
  }

  return { takeKey, reset };
}
