/*
 * Checks the ZPL text of product labels line by line, and compares the pattern that eanBars draws
 * with the one bwip-js makes for the same digits.
 */
import bwipjs from 'bwip-js/node';
import { expect, test } from 'vitest';
import { eanBars, withCheckDigit } from './eanBars.ts';
import { buildProductLabel } from './productLabel.ts';

test('a label with all that may stand on it', () => {
  const label = buildProductLabel({
    name: 'Trauring ^Gold~ 750, bombiert, 5 mm',
    variant: 'Weite 56\nmit Gravur',
    ean: '7640 1234-5006 6',
    price: 1280,
    sku: 'T~56',
  });
  // The name keeps its first 24 characters, in which "^" and "~" become spaces. The price text has
  // 11 characters, so it begins at 390 - 19 * 11 = 181.
  expect(label.split('\n')).toEqual([
    '^XA',
    '^PW400',
    '^LL240',
    '^CI28',
    '^FO20,20^A0N,30,30^FDTrauring  Gold  750, bom^FS',
    '^FO20,55^A0N,20,20^FDWeite 56 mit Gravur^FS',
    '^FO20,90^BY2,3,60^BEN,60,Y,N^FD7640123450066^FS',
    '^FO181,180^A0N,40,40^FD1280.00 CHF^FS',
    '^FO20,210^A0N,16,16^FDSKU: T 56^FS',
    '^XZ',
  ]);
});

test('a short price stands where the label has its place', () =>
  expect(buildProductLabel({ name: 'Etui', price: 9.9 })).toContain('^FO230,180^A0N,40,40^FD9.90 CHF^FS'));

test.each([
  ['96385074', '^B8N,60,Y,N^FD9638507^FS'],
  ['036000291452', '^BEN,60,Y,N^FD0036000291452^FS'],
  ['76401234500661', '^BEN,60,Y,N^FD7640123450066^FS'],
  ['12345', undefined],
  ['', undefined],
])('the article number %s has the barcode %s', (ean, code) => {
  // Without a variant the barcode is the sixth line; where there is no barcode, ^XZ moves up into
  // its place.
  const line = buildProductLabel({ name: 'Ring', ean }).split('\n')[5];
  expect(line?.replace('^FO20,90^BY2,3,60', '')).toBe(code ?? '^XZ');
});

test.each(['7640123450066', '2100000006212', '96385074'])('the bars of %s are those that scanners read', (code) => {
  const [drawn] = bwipjs.raw({ bcid: code.length === 13 ? 'ean13' : 'ean8', text: code });
  const widths = drawn && 'sbs' in drawn ? drawn.sbs : [];
  expect(withCheckDigit(code)).toBe(code);
  // The widths are of bars and spaces in turn, a bar first: 3, 1, 1 becomes 11101.
  expect(eanBars(code)).toBe(widths.map((width, at) => String((at + 1) % 2).repeat(width)).join(''));
});
