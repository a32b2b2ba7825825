/*
 * Builds printouts with `ESCPOSBuilder`, reads the bytes back with `parseForRender` and compares
 * the segments with what the paper would show. The table covers printouts made of rows alone, the
 * next test mixes rows with commands that are passed on, and the last feeds in raw bytes that must
 * be refused. Widths are in dots: 576 across the paper for 42 letters of normal size.
 */
import { expect, test } from 'vitest';
import { ESCPOSBuilder, getRenderMarks } from '../escposBuilder.ts';
import { parseForRender } from './parseForRender.ts';

/**
 * The marks have to come from the very bytes that are parsed, because their start and end are
 * positions in them.
 */
const parse = (fill: (printout: ESCPOSBuilder) => unknown) => {
  const printout = new ESCPOSBuilder();
  fill(printout);
  const bytes = printout.toBuffer();
  return parseForRender(bytes, getRenderMarks(bytes));
};
/**
 * A row of one token from the left edge. Its end is rounded from the letter count: 11 dashes give
 * 11 * 576 / 42 = 150.86, so 151.
 */
const text = (s: string, more = {}) => ({
  t: 'text',
  align: 'left',
  size: 24,
  bold: false,
  tokens: [{ s, x: 0, ex: Math.round((s.length * 576) / 42) }],
  ...more,
});
const blank = (h: number) => ({ t: 'blank', h });

// Heights of blanks follow two rules: `feed(3)` is 3 * 28 = 84 dots, an empty line is 1.17 times
// the letter size, so 36 gives 42.
test.each<[string, (printout: ESCPOSBuilder) => unknown, object[]]>([
  ['a long dashed line', (p) => p.separator(), [{ t: 'rule', style: 'dash' }]],
  ['a double line', (p) => p.separator('='), [{ t: 'rule', style: 'solid' }]],
  ['a few dashes', (p) => p.separator('-', 11), [text('-----------')]],
  [
    'a product and its price',
    (p) => p.columns('Café 2dl', '12.50'),
    [
      text('', {
        tokens: [
          { s: 'Café 2dl', x: 0, ex: 110 },
          { s: '12.50', x: 507, ex: 576 },
        ],
      }),
    ],
  ],
  [
    'a centred line',
    (p) => p.align('center').line('  Danke  schön '),
    [text('', { align: 'center', tokens: [{ s: 'Danke  schön', x: 0, ex: 576 }] })],
  ],
  [
    'a bold label',
    (p) => p.bold(true).text('Total:  ').bold(false).line('zwölf'),
    [
      {
        t: 'runs',
        align: 'left',
        runs: [
          { s: 'Total: ', size: 24, bold: true },
          { s: 'zwölf', size: 24, bold: false },
        ],
      },
    ],
  ],
  [
    'enlarged letters',
    (p) =>
      p.doubleHeight(true).bold(true).line('Ab').large(true).line('Ab').size(1, 4).line('Ab').size(2, 1).line('Ab'),
    [
      text('Ab', { size: 36, bold: true }),
      text('', { size: 46, bold: true, tokens: [{ s: 'Ab', x: 0, ex: 55 }] }),
      text('Ab', { size: 88, bold: true }),
      text('', { size: 30, bold: true, tokens: [{ s: 'Ab', x: 0, ex: 55 }] }),
    ],
  ],
  ['fed paper', (p) => p.text('A').feed(3).doubleHeight(true).line(), [text('A'), blank(84), blank(42)]],
  [
    'a marked product',
    (p) => p.text('A').special({ k: 'item', name: 'Çay «1»', price: '3.50' }, () => p.columns('Cay', '3.50').feed()),
    [text('A'), { t: 'cols', left: 'Çay «1»', right: '3.50', size: 33, bold: true, indent: 0 }],
  ],
  [
    'an option for the kitchen',
    (p) => p.special({ k: 'opt', text: 'Senf', price: '', kitchen: true }, () => p.line('Senf')),
    [{ t: 'cols', left: 'Senf', right: '', size: 35, bold: false, indent: 48 }],
  ],
])('%s is read back', (_name, fill, rows) => {
  // A single segment also proves that none of these commands was passed on to the printer.
  expect(parse(fill)).toEqual([{ kind: 'rows', rows }]);
});

test('what is no text goes to the printer as it is, and stands where it did', () => {
  // One byte wide and two rows high, so 8 + 1 * 2 = 10 bytes. The data 27, 10 looks like ESC and a
  // line feed, and only the computed length keeps it from being read as such.
  const logo = [29, 118, 48, 0, 1, 0, 2, 0, 27, 10];
  const segments = parse((p) =>
    p
      .init()
      .align('center')
      .line('A')
      .special({ k: 'bar', label: 'Nr.', no: '7' }, () => p.align('right').line('Nr. 7').rasterImage(8, 2, [27, 10]))
      .line('B')
      .barcode('7')
      .cut(),
  );
  expect(segments?.map(({ kind }) => kind)).toEqual(['raw', 'rows', 'raw', 'rows', 'raw']);
  expect(segments?.[0]).toEqual({ kind: 'raw', bytes: Uint8Array.of(27, 64) });
  // The image lies inside the mark and is still passed on; only the letters there are replaced.
  // Side 2 was set inside the mark too.
  expect(segments?.[2]).toEqual({ kind: 'raw', bytes: Uint8Array.of(27, 97, 2, ...logo) });
  expect(segments?.[3]).toMatchObject({ rows: [{ align: 'right' }] });
  // The three settings pass without an alignment; only the barcode itself gets 27, 97, 2 in front.
  const barcode = [29, 72, 2, 29, 104, 60, 29, 119, 2, 27, 97, 2, 29, 107, 73, 3, 123, 66, 55];
  expect(segments?.[4]).toEqual({ kind: 'raw', bytes: Uint8Array.of(...barcode, 29, 86, 0) });
});

// One unreadable command gives up the whole printout, even though the letter before it was read.
test.each([
  ['double strike', [65, 27, 71, 1, 66]],
  ['a command that is cut off', [65, 27]],
  ['an image that is cut off', [65, 29, 118, 48, 0]],
  ['Chinese letters', [65, 28, 83, 0]],
])('%s cannot be read', (_name, bytes) => {
  expect(parseForRender(Uint8Array.from(bytes), [])).toBeUndefined();
});
