/*
 * Types keys into a scan reader under a fake clock and checks what it reports. Timers and Date.now
 * move together, so both the pauses between keys and the end of a scan by waiting can be tested to
 * the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScanReader } from './scanReader.ts';

beforeEach(() => void vi.useFakeTimers({ now: 1000 }));
afterEach(() => void vi.useRealTimers());

/** Types the texts with 10 ms between keys; a number is a further pause in milliseconds, a name in brackets a named key. */
function scan(...steps: (string | number)[]): string[] {
  const taken: string[] = [];
  // Both callbacks write into one list, so a case also shows the order and which of the two was
  // called.
  const reader = createScanReader({
    onScan: (digits) => taken.push(digits),
    onCustomerScan: (customer) => taken.push(`customer ${customer}`),
  });
  for (const step of steps) {
    if (typeof step === 'number') vi.advanceTimersByTime(step);
    else
      for (const key of step.match(/\[\w+\]|[\s\S]/g) ?? []) {
        vi.advanceTimersByTime(10);
        // The brackets are taken off, so '[Enter]' arrives as 'Enter', while a line feed arrives
        // as the character itself.
        reader.takeKey(key.replace(/^\[(\w+)\]$/, '$1'), Date.now());
      }
  }
  return taken;
}

// A pause comes on top of the 10 ms before the next key: after 60 the gap is 70 ms, and each digit
// typed by hand stands alone. In the Shift case the gap from 4 to 5 is 20 + 10 + 20 + 10 = 60 ms,
// which already begins a new scan.
test.each<[string, (string | number)[], string[]]>([
  ['Enter ends a scan at once', ['7612345678900[Enter]'], ['7612345678900']],
  ['a line feed too', ['7612345678900\n'], ['7612345678900']],
  ['without Enter it goes on', ['7612345678900', 99], []],
  ['until a pause ends it', ['7612345678900', 100], ['7612345678900']],
  ['two scans in a row', ['1234[Enter]5678[Enter]'], ['1234', '5678']],
  ['letters are left out', ['AB-12 34/5[Enter]'], ['12345']],
  ['too few digits', ['abc-12[Enter]'], []],
  ['too short', ['123[Enter]', 200], []],
  ['typing by hand', ['1', 60, '2', 60, '3', 60, '4', 60, '5[Enter]'], []],
  ['a pause begins a new scan', ['12', 80, '345678[Enter]'], ['345678']],
  ['named keys change nothing', ['12[Shift]34', 20, '[Shift]', 20, '5678[Enter]'], ['5678']],
  ['a gift card is no product', ['GS-AB234567[Enter]'], ['GS-AB234567']],
  ['a customer', ['https://velnora.ch/friend/4711?x=1[Enter]'], ['customer 4711']],
  ['a link without number', ['https://velnora.ch/friend/x12345[Enter]'], ['12345']],
])('%s: %j', (_, steps, taken) => {
  expect(scan(...steps)).toEqual(taken);
});
