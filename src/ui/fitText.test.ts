/*
 * Pins down how fitText chooses between narrower letters, a second line and smaller letters. A
 * made-up measure replaces a real font, so each expected number can be worked out by hand: below
 * the widest allowed, a line of n letters gets the stretch 225 * room / n - 12.5. The results are
 * rounded, which is why the narrowest stretch of 62.5 shows up as 63.
 */
import { expect, test } from 'vitest';
import { fitText, type Place } from './fitText.ts';

/** Every letter is half as wide as high, and two thirds of that at its narrowest. */
const widthOf = (line: string) => ({ narrowest: line.length / 3, usual: line.length / 2 });
const tile: Place = { room: 5, oneLineFrom: 100, widest: 95, smallest: 0.8 };
const fitted = (text: string, place: Partial<Place> = {}) => {
  const { text: written, stretch, size } = fitText(text, { ...tile, ...place }, widthOf);
  // The soft hyphen can't be seen in a failure message, so a bar stands for it.
  return [written.replace('\u00ad', '|'), Math.round(stretch), Math.round(size * 100) / 100];
};

test('letters get narrower before a word breaks, and smaller only when nothing else helps', () => {
  expect(fitted('Tee')).toEqual(['Tee', 95, 1]);
  expect(fitted('Mandelgipfel')).toEqual(['Mandelgipfel', 81, 1]);
  expect(fitted('Mineralwasser')).toEqual(['Mineral|wasser', 95, 1]);
  expect(fitted('Schwarzwäldertorte')).toEqual(['Schwarzwälder|torte', 68, 1]);
  // The 13 letters of the longer line need 13 / 3 at their narrowest; 4 / (13 / 3) gives 0.92.
  expect(fitted('Schwarzwälder Kirschtorte', { room: 4 })).toEqual(['Schwarzwälder Kirsch|torte', 63, 0.92]);
  expect(fitted('Feingoldgranulate')).toEqual(['Feingoldgranulate', 63, 0.88]);
});

test('several words share a line as long as that can be read well', () => {
  expect(fitted('Café Crème')).toEqual(['Café Crème', 95, 1]);
  expect(fitted('Bon drucken', { oneLineFrom: 70, widest: 86 })).toEqual(['Bon drucken', 86, 1]);
  expect(fitted('Bon drucken', { oneLineFrom: 70, widest: 86, room: 4.2 })).toEqual(['Bon drucken', 73, 1]);
  expect(fitted('Benutzer wechseln', { oneLineFrom: 70, widest: 86 })).toEqual(['Benutzer wechseln', 86, 1]);
});

test('what has no second line gets as small as it may', () => {
  const price = { oneLineFrom: undefined, widest: 80, room: 4 };
  expect(fitted('CHF 4.50', price)).toEqual(['CHF 4.50', 80, 1]);
  expect(fitted('CHF 32.00/kg', price)).toEqual(['CHF 32.00/kg', 63, 1]);
  expect(fitted('CHF 1250.00/kg', price)).toEqual(['CHF 1250.00/kg', 63, 0.86]);
});
