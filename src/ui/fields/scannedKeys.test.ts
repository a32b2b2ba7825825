/*
 * Feeds key watches with made-up times in milliseconds, so nothing really waits, and checks which
 * keys count as following, scanned or beginning a text. A watch remembers earlier keys, so each
 * case creates its own and passes times in rising order.
 */
import { expect, test } from 'vitest';
import { createKeyWatch } from './scannedKeys.ts';

test('Enter and blanks that follow another key at once press no button', () => {
  const watch = createKeyWatch();
  const keys: [string, number][] = [
    ['Enter', 0],
    ['7', 1000],
    [' ', 1010],
    ['6', 1020],
    ['Enter', 1030],
    ['Enter', 1040],
    ['Enter', 1200],
    ['Tab', 2000],
    ['Enter', 2101],
  ];
  // Three quick characters are no scan yet, so the limit is 100 ms: Enter at 1200 comes 160 ms
  // after the last key, and the one at 2101 comes 101 ms after Tab.
  const following = keys.filter(([key, at]) => watch(key, at).follows).map(([, at]) => at);
  expect(following).toEqual([1010, 1020, 1030, 1040]);
});

test.each<[string, between: number, text: string, enterAfter: number, isHeld: boolean, scanned: boolean]>([
  ['a scanner', 10, '7612', 10, false, true],
  ['a slow one', 50, '7612345678900', 100, false, true],
  ['a fast hand that confirms "5"', 0, '5', 30, false, false],
  ['three fast keys', 10, '125', 30, false, false],
  ['a hand', 51, '1250.50', 30, false, false],
  ['one that pauses before Enter', 10, '7612', 200, false, true],
  ['Enter long after a scan', 10, '7612', 201, false, false],
  ['a key that is held', 30, '00000', 30, true, false],
])(
  '%s, %i ms between the keys of "%s", Enter %i ms later, held %s: scanned %s',
  (_, between, text, last, isHeld, scanned) => {
    const watch = createKeyWatch();
    for (const [index, key] of [...text].entries()) watch(key, index * between, isHeld);
    expect(watch('Enter', (text.length - 1) * between + last).scanned).toBe(scanned);
  },
);

test('the last keys of a scan are scanned also after a pause, and what is typed later is not', () => {
  const watch = createKeyWatch();
  const scannedAt = (at: number, text: string) => [...text].map((key, index) => watch(key, at + index * 10).scanned);
  // The fourth quick key turns the burst into a scan; the three before it were already reported as
  // typed.
  expect(scannedAt(0, '7612345')).toEqual([false, false, false, true, true, true, true]);
  expect(scannedAt(180, '90')).toEqual([true, true]);
  expect(watch('Enter', 200).scanned).toBe(true);
  // Only 110 ms have passed since the "0", but the Enter between them ended the scan.
  expect(scannedAt(300, '25')).toEqual([false, false]);
});

test('a scan is one text in spite of a pause, and the next one begins anew', () => {
  const watch = createKeyWatch();
  let at = 0;
  const texts: string[] = [];
  const type = (text: string, pauseMs: number) => {
    for (const key of [...text, 'Enter']) {
      if (watch(key, at).begins) texts.push('');
      if (key.length === 1) texts.push(`${texts.pop()}${key}`);
      // The long pause comes after the first character, the other keys are 10 ms apart.
      at += key === text[0] ? pauseMs : 10;
    }
  };
  type('GS-7K2M', 120);
  // Starts 10 ms after an Enter, which alone separates it from the code before.
  type('PC-4QX9', 10);
  // 300 ms is over the 200 ms allowed within a text, so "b" begins its own.
  type('ab', 300);
  expect(texts).toEqual(['GS-7K2M', 'PC-4QX9', 'a', 'b']);
});
