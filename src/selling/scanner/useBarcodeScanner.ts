import { useEffect, useEffectEvent, useRef } from 'react';
import { takeBackScan, takesCodes } from '../../ui/fields/scannedKeys.ts';
import { isResting } from '../isResting.ts';
import { createScanReader, type ScanReceivers } from './scanReader.ts';

/**
 * Takes what a barcode scanner types while the component is shown, out of the field that has the focus too, unless that
 * one is for codes. `reset` forgets what was typed so far.
 */
export function useBarcodeScanner({
  enabled = true,
  onScan,
  onCustomerScan,
  minLength,
  maxTimeBetweenKeys,
}: ScanReceivers & { enabled?: boolean }): { reset: () => void } {
  const takeScan = useEffectEvent((digits: string) => {
    takeBackScan();
    onScan(digits);
  });
  const takeCustomer = useEffectEvent((customerNumber: string) => {
    takeBackScan();
    onCustomerScan?.(customerNumber);
  });
  const takesCustomers = onCustomerScan !== undefined;
  const reset = useRef(() => {});

  useEffect(() => {
    if (!enabled) return;
    const reader = createScanReader({
      onScan: (digits) => takeScan(digits),
      onCustomerScan: takesCustomers ? (customerNumber) => takeCustomer(customerNumber) : undefined,
      minLength,
      maxTimeBetweenKeys,
    });
    reset.current = reader.reset;
    const takeKey = (event: KeyboardEvent) => {
      if (isResting() || takesCodes(event.target)) reader.reset();
      // The event's own time: a busy page handles keys late and close together, or far apart.
      else reader.takeKey(event.key, event.timeStamp);
    };
    document.addEventListener('keyup', takeKey);
    return () => {
      document.removeEventListener('keyup', takeKey);
      reader.reset();
    };
  }, [enabled, takesCustomers, minLength, maxTimeBetweenKeys]);

  return { reset: () => reset.current() };
}
