import { expect, test } from 'vitest';
import { joinBytes } from '../platform/bytes.ts';
import { injectBuiltinCharsetInit } from './builtinCharset.ts';
import { ESCPOSBuilder, getRenderMarks } from './escposBuilder.ts';

const hex = (bytes: ArrayLike<number>) => Buffer.from(Array.from(bytes)).toString('hex').toUpperCase();
const fromHex = (text: string) => Uint8Array.from(Buffer.from(text.replaceAll(' ', ''), 'hex'));

const cases: [string, (builder: ESCPOSBuilder) => unknown, string][] = [
  ['initialise', (b) => b.init(), '1B40 1B7400'],
  ['the drawer pulse', (b) => b.init().openDrawer(), '1B40 1B7400 1B700019FA'],
  ['German letters', (b) => b.text('Zürich'), '5A8172696368'],
  ['French letters', (b) => b.text('Crème brûlée'), '43728A6D65 20 6272966C8265'],
  ['a character no printer has', (b) => b.text('€'), '3F'],
  ['one of two code units', (b) => b.text('🥐'), '3F3F'],
  ['enlarged twice', (b) => b.size(2, 2), '1D2111'],
  ['enlarged beyond the limits', (b) => b.size(0, 9), '1D2107'],
  ['enlarged by a fraction', (b) => b.size(1.6, 1), '1D2110'],
  ['an enlargement that ends another', (b) => b.large(true).doubleHeight(false), '1B2130 1B2100'],
  ['an image of odd width', (b) => b.rasterImage(385, 300, [1, 2]), '1D763000 3100 2C01 0102'],
  ['no barcode for no text', (b) => b.barcode(''), ''],
  ['a barcode', (b) => b.barcode('Ä-12'), '1D4802 1D683C 1D7702 1D6B49 06 7B42 202D3132'],
  [
    'a QR code',
    (b) => b.qrCode('abc', 8),
    '1D286B040031413200 1D286B0300314308 1D286B0300314531 1D286B0600315030616263 1D286B0300315130',
  ],
  ['an address too long for a QR code', (b) => b.qrCode('%C3%84'.repeat(400)), ''],
];
test.each(cases)('%s', (_name, append, expected) => {
  const builder = new ESCPOSBuilder();
  append(builder);
  expect(hex(builder.toBuffer())).toBe(expected.replaceAll(' ', ''));
});

test('columns end in column 42; a row that is too long keeps one blank and runs on', () => {
  const printed = new ESCPOSBuilder().columns('Total', 'CHF 12.50').columns('x'.repeat(40), '12.50').toBuffer();
  expect(Buffer.from(printed).toString()).toBe(`Total${' '.repeat(28)}CHF 12.50\n${'x'.repeat(40)} 12.50\n`);
});

test('a barcode keeps 200 characters, a long printout all of its bytes', () => {
  const builder = new ESCPOSBuilder().barcode('7'.repeat(250));
  expect(builder.toBuffer().at(12)).toBe(202);
  for (let line = 0; line < 500; line++) builder.separator();
  expect(builder.toBuffer()).toHaveLength(13 + 202 + 500 * 43);
});

test('marks belong to the very buffer returned', () => {
  const builder = new ESCPOSBuilder().line('Bon');
  builder.special({ k: 'note', text: 'ohne Zwiebeln' }, () => builder.line('  ohne Zwiebeln'));
  const first = builder.toBuffer();
  expect(getRenderMarks(first)).toEqual([{ start: 4, end: 20, payload: { k: 'note', text: 'ohne Zwiebeln' } }]);
  expect(getRenderMarks(builder.toBuffer())).toHaveLength(1);
  expect(getRenderMarks(joinBytes([first, first]))).toEqual([]);
});

test.each([
  ['one initialise', '1B40 1B7400', '1B40 1C2E1B5200 1B7400'],
  ['two with text between', '1B40 4142 1B40', '1B40 1C2E1B5200 4142 1B40 1C2E1B5200'],
  ['none after an unknown command', '1B40 1B4D00 1B40', '1B40 1C2E1B5200 1B4D00 1B40'],
  ['none within an image', '1D763000 0200 0100 1B40', '1D763000 0200 0100 1B40'],
  ['none within a barcode', '1D6B49 04 7B42 1B40 1B40', '1D6B49 04 7B42 1B40 1B40 1C2E1B5200'],
  ['none within a QR code', '1D286B0500 315030 1B40 0A', '1D286B0500 315030 1B40 0A'],
  ['a command cut off at the end', '1B40 1B70', '1B40 1C2E1B5200 1B70'],
])('single-byte letters for the built-in printer: %s', (_name, bytes, expected) => {
  expect(hex(injectBuiltinCharsetInit(fromHex(bytes)))).toBe(expected.replaceAll(' ', ''));
});
