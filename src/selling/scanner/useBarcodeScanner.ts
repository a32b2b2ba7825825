import { useEffect, useEffectEvent, useRef } from 'react';
import { takesCodes } from '../../ui/fields/scannedKeys.ts';
import { isResting } from '../isResting.ts';
import { createScanReader, type ScanReceivers } from './scanReader.ts';

/**
 * Hears what a barcode scanner types while the component is shown, wherever the focus is, unless that is a field for codes.
 * `reset` forgets what was typed so far.
 */
export function useBarcodeScanner({
  enabled = true,
  onScan,
  onCustomerScan,
  minLength,
  maxTimeBetweenKeys,
}: ScanReceivers & { enabled?: boolean }): { reset: () => void } {
  const takeScan = useEffectEvent(onScan);
  const takeCustomer = useEffectEvent((customerNumber: string) => onCustomerScan?.(customerNumber));
  const takesCustomers = onCustomerScan !== undefined;
  const reset = useRef(() => {});

  useEffect(() => {
    if (!enabled) return;
    const reader = createScanReader({
      onScan: (code) => takeScan(code),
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
