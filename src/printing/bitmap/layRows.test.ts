/*
 * Checks that layRow finds room for everything a printout holds. Printouts are built with
 * ESCPOSBuilder, turned into rows by parseForRender and laid out with a simple measure in place of
 * a canvas, so that the tests need no fonts. Two tests pin down known cases, and the last one
 * tries random printouts, comparing the texts that go into a row with the rectangles that come
 * out.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { ESCPOSBuilder, getRenderMarks, type RenderPayload } from '../escposBuilder.ts';
import type { DrawnRow } from './drawnRows.ts';
import type { Measure } from './fitText.ts';
import { type Block, layRow } from './layRows.ts';
import { parseForRender } from './parseForRender.ts';

/** Capitals are wide and points narrow, as in Arimo. */
const measure: Measure = (text, { size }) =>
  [...text].reduce(
    (sum, letter) => sum + size * (/[A-ZÄÖÜ]/.test(letter) ? 0.8 : /[.,' il]/.test(letter) ? 0.28 : 0.56),
    0,
  );

/**
 * The rectangle each text covers, from its ground line up to three quarters of its size. Boxes are
 * left out, since texts are meant to lie on them.
 */
const textsOf = ({ shapes }: Block) =>
  shapes.flatMap((shape) => {
    if (shape.does !== 'text') return [];
    const { text, x, y, size, stretch } = shape;
    return [{ text, left: x, right: x + measure(text, shape) * stretch, top: y - size * 0.75, bottom: y }];
  });

/**
 * What a row has to show, to be compared with what layRow made of it; rules and blanks hold no
 * text.
 */
function textsIn(row: DrawnRow): string[] {
  if (row.t === 'text') return row.tokens.map(({ s }) => s);
  if (row.t === 'runs') return row.runs.map(({ s }) => s);
  if (row.t === 'cols') return [row.left, row.right];
  if (row.t === 'bar') return [row.label, row.no];
  return row.t === 'frame' ? [row.label, row.value] : [];
}

/**
 * Blanks do not count, because a text loses some of them where it wraps.
 */
const countLetters = (texts: string[]): number => texts.join('').replaceAll(' ', '').length;

test('an amount and an order number are never torn apart', () => {
  const printout = new ESCPOSBuilder().doubleHeight(true).columns('1x Käsefondue moitié-moitié im', 'CHF 37.00');
  // At 92 dots the number measures 1045, and even at the narrowest stretch of 0.8 its 836 exceed
  // the 542 inside the box. sizeInOneLine therefore lowers it to 59 dots, where it measures 670
  // and fits in one line with a stretch of 0.81.
  printout.special({ k: 'bar', label: 'Best.-Nr.', no: 'POS-20260305-001234', xl: true }, () => printout.line('x'));
  const bytes = printout.toBuffer();
  const [segment] = parseForRender(bytes, getRenderMarks(bytes)) ?? [];
  const rows = segment?.kind === 'rows' ? segment.rows : [];
  const texts = rows.flatMap((row) => layRow(row, measure).flatMap(textsOf)).map(({ text }) => text);
  expect(texts).toEqual(expect.arrayContaining(['CHF 37.00', 'POS-20260305-001234']));
});

test('a text below its label begins where the line above it does, also when it fills the line', () => {
  const lines = [
    '  Geht täglich 8 Minuten nach, Glas',
    '  zerkratzt. Revision und neues Glas, Band',
    `${'Betrag:'.padEnd(37)}85.00`,
  ];
  const bytes = lines.reduce((paper, line) => paper.line(line), new ESCPOSBuilder()).toBuffer();
  const [segment] = parseForRender(bytes, []) ?? [];
  const rows = segment?.kind === 'rows' ? segment.rows : [];
  const [first, second, amount] = rows.map((row) => layRow(row, measure).flatMap(textsOf));
  expect(second?.[0]?.left).toBe(first?.[0]?.left);
  // Starts are rounded to whole dots: the amount is 60.48 wide, begins at 516 instead of 515.52
  // and ends at 576.48, just within the half dot allowed here.
  expect(amount?.[1]?.right).toBeCloseTo(576, 0);
});

/** Names, codes and amounts of any length. */
const words = fc.array(fc.stringMatching(/^[A-Za-zäé0-9.]{1,30}$/), { maxLength: 12 }).map((list) => list.join(' '));
/**
 * May be empty, and layBox then sets the value without a label.
 */
const label = fc.stringMatching(/^[A-Za-z]{0,30}$/);
const payload: fc.Arbitrary<RenderPayload> = fc.oneof(
  fc.record({ k: fc.constant('item'), name: words, price: words, kitchen: fc.boolean() }),
  fc.record({ k: fc.constant('opt'), text: words, price: words }),
  fc.record({ k: fc.constant('bar'), label, no: words, xl: fc.boolean() }),
  fc.record({ k: fc.constant('frame'), label, value: words }),
);
/**
 * Each step is a function that adds to the builder. Three blanks between words make separate
 * columns, a change of weight within a line mixes two looks, and sizes go from 1 to 4, as nat(3)
 * begins at 0.
 */
const step = fc.oneof(
  payload.map((mark) => (p: ESCPOSBuilder) => p.special(mark, () => p.line('x'))),
  fc.tuple(words, words).map(
    ([left, right]) =>
      (p: ESCPOSBuilder) =>
        p.columns(left, right),
  ),
  fc.tuple(words, words, words).map((all) => (p: ESCPOSBuilder) => p.line(all.join('   '))),
  fc.tuple(words, words).map(
    ([one, other]) =>
      (p: ESCPOSBuilder) =>
        p.bold(true).text(one).bold(false).line(other),
  ),
  fc.constantFrom('left', 'center', 'right').map((side) => (p: ESCPOSBuilder) => p.align(side)),
  fc.tuple(fc.nat(3), fc.nat(3)).map(
    ([width, height]) =>
      (p: ESCPOSBuilder) =>
        p.size(width + 1, height + 1),
  ),
);

test('whatever is printed, nothing is cut off or lies on something else', () => {
  fc.assert(
    fc.property(fc.array(step, { maxLength: 6 }), (steps) => {
      const printout = new ESCPOSBuilder();
      for (const print of steps) print(printout);
      const bytes = printout.toBuffer();
      const [segment] = parseForRender(bytes, getRenderMarks(bytes)) ?? [];
      const rows = segment?.kind === 'rows' ? segment.rows : [];
      for (const row of rows) {
        const blocks = layRow(row, measure);
        const drawn = blocks.flatMap(textsOf).map(({ text }) => text);
        // Wrapping may split a text anywhere, so letters are counted over all blocks of the row: a
        // lost or doubled one changes the sum.
        expect(countLetters(drawn)).toBe(countLetters(textsIn(row)));
        for (const block of blocks) {
          const texts = textsOf(block);
          for (const [at, one] of texts.entries()) {
            // Positions are rounded to whole dots, hence the leeway of one dot at the edges.
            expect(one.left).toBeGreaterThan(-1);
            expect(one.right).toBeLessThan(577);
            expect(one.top).toBeGreaterThan(-1);
            // Blocks follow each other directly on the paper, so a text that stays within its own
            // cannot touch the next.
            expect(one.bottom).toBeLessThanOrEqual(block.height);
            // Starting after the current text compares each pair once and no text with itself.
            for (const other of texts.slice(at + 1)) {
              // Two rectangles are apart as soon as they are apart in one direction, again give or
              // take a dot.
              const isBeside = one.right <= other.left + 1 || other.right <= one.left + 1;
              const isBelow = one.bottom <= other.top + 1 || other.bottom <= one.top + 1;
              expect(isBeside || isBelow, `${one.text} | ${other.text}`).toBe(true);
            }
          }
        }
      }
    }),
  );
});
