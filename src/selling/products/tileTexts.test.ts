/*
 * Checks the price texts of a product sold in sizes, on the tile and in the search, using the real
 * translations.
 */
import { expect, test } from 'vitest';
import { product } from '../../../fixtures/cart.ts';
import { getTranslation, type LanguageCode } from '../../i18n/texts.ts';
import { foundPrice, tilePrice } from './tileTexts.ts';

test('a product in several sizes shows its lowest price, in the language of the screen', () => {
  // The base price is 0 and the cheaper size stands second, so 480 can come only from comparing
  // the sizes.
  const tea = product('tea', 0, {
    variants: [
      { id: 'pot', name: 'Kanne', priceCents: 900 },
      { id: 'cup', name: 'Tasse', priceCents: 480 },
    ],
  });
  const shown = (language: LanguageCode) => tilePrice(tea, (key, values) => getTranslation(language, key, values));
  expect([shown('de'), shown('fr'), shown('en')]).toEqual(['ab CHF 4.80', 'dès CHF 4.80', 'from CHF 4.80']);
  const found = (basePriceCents: number | null | undefined) =>
    foundPrice({ ...tea, basePriceCents } as never, (key, values) => getTranslation('de', key, values));
  // A base price of 500 is shown as it is; 0 or none falls back to the tile's text with the lowest
  // size.
  expect([found(500), found(0), found(undefined)]).toEqual(['CHF 5.00', 'ab CHF 4.80', 'ab CHF 4.80']);
});
