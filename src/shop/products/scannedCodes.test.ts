/*
 * Pins how scanned or typed text becomes a code, and how that code finds a product. The first
 * tables feed single texts to the three cleaning functions, with cases just inside and just
 * outside each pattern. The later ones search a small catalogue in which the same code sits on
 * several products, so that the order of the search decides the result.
 */
import { expect, test } from 'vitest';
import type { MenuCategory } from './catalogue.ts';
import {
  extractScannedCode,
  findProductByScannedCode,
  looksLikeScannedCode,
  normalizeScannedEan,
  productEanCodes,
  sanitizeScanInput,
} from './scannedCodes.ts';

// The search ignores case and finds a code within other text, so "xpc/a" gives PC-A. At least one
// letter or digit must follow the dash directly: "pc-" and "Rep -12" hold no code and come back
// unchanged, small letters included.
test.each([
  ['Rückgabe zu rep/12/7 bitte', 'REP-12-7', true],
  ['GS-4F7K', 'GS-4F7K', true],
  ['xpc/a', 'PC-A', true],
  ['pc-', 'pc-', false],
  ['Rep -12', 'Rep -12', false],
  ['', '', false],
])('the document code in "%s" is "%s"', (text, code, found) => {
  expect([extractScannedCode(text), looksLikeScannedCode(text)]).toEqual([code, found]);
});

// One letter is dropped only before 8 to 14 digits. The cases with 7 and 15 digits lie just
// outside that range, and two letters are no single stray one.
test.each([
  [' a7612345678900 ', '7612345678900'],
  ['a1234567', 'a1234567'],
  ['a123456789012345', 'a123456789012345'],
  ['ab12345678', 'ab12345678'],
  [' 12345678 ', '12345678'],
])('the article number in "%s" is "%s"', (text, ean) => {
  expect(normalizeScannedEan(text)).toBe(ean);
});

// A slash turns into a dash only in a word with a digit, so "Hin/Her" stays, as do the two spaces
// after it. In "SB-17" the rest "B-17" would pass for a code after a stray letter, but the word
// already begins a document code and stays whole. "ST-17" begins none and loses its S.
test.each([
  ['xREP-12/7', 'REP-12-7'],
  ['xpos-5', 'pos-5'],
  ['s123456', '123456'],
  ['s12345', 's12345'],
  ['s123456b', 's123456b'],
  ['Hin/Her  12/7', 'Hin/Her  12-7'],
  ['SB-17 sb/17', 'SB-17 sb-17'],
  ['SSB-17 ST-17', 'SB-17 T-17'],
  ['', ''],
])('"%s" is searched as "%s"', (text, clean) => {
  expect(sanitizeScanInput(text)).toBe(clean);
});

const product = (id: string, codes: object) => ({ id, name: id, basePriceCents: 100, ...codes });
/**
 * The order matters: "extra" comes first and lists 222 and 555 as extra codes, which "main" and
 * variant v2 have as their own. The cast lets in data that the types forbid, such as the number
 * 444.
 */
const categories = [
  { id: 'empty', name: 'empty' },
  {
    id: 'all',
    name: 'all',
    products: [
      product('extra', { ean: ' 111 ', eans: ['222', ' 333 ', '333', '', 444, '555'] }),
      product('main', { ean: '222' }),
      product('variants', {
        variants: [
          { id: 'v1', name: 'v1', priceCents: 1, ean: null },
          { id: 'v2', name: 'v2', priceCents: 1, ean: '555' },
        ],
      }),
      product('second', { ean: '222' }),
    ],
  },
] as MenuCategory[];

// 222 gives "main", not the earlier "extra" nor the later "second". 111 counts as an extra code,
// since the untrimmed " 111 " is not equal to it in the first pass and only the trimmed list has
// it.
test.each([
  ['222', 'main', undefined, 'main'],
  [' 555 ', 'variants', 'v2', 'variant'],
  ['333', 'extra', undefined, 'extra'],
  ['111', 'extra', undefined, 'extra'],
  ['444', undefined, undefined, undefined],
  [' ', undefined, undefined, undefined],
])('code %s finds %s', (code, id, variantId, via) => {
  const found = findProductByScannedCode(categories, code);
  expect([found?.product.id, found?.variant?.id, found?.via]).toEqual([id, variantId, via]);
});

test('a number stays whole while it is typed, and while a scanner types it', () => {
  // Each letter is added to the text already cleaned, as in a field that cleans itself on input.
  // At "SB-" the S could be taken for a stray letter; were it dropped there, the number would end
  // as "B-207".
  const type = (text: string) => [...text].reduce((typed, letter) => sanitizeScanInput(typed + letter), '');
  expect(['SB-207', 'sb-207', 'REP-1042', 'xREP-1042', 'POS-1008'].map(type)).toEqual([
    'SB-207',
    'sb-207',
    'REP-1042',
    'REP-1042',
    'POS-1008',
  ]);
});

test('a product lists its codes once each', () => {
  // 333 comes twice once trimmed and is listed once; the empty text and the number 444 drop out.
  expect(productEanCodes(categories[1]?.products?.[0])).toEqual(['111', '222', '333', '555']);
});
