import { expect, test } from 'vitest';
import { formatPrintDate, formatPrintDay, formatPrintTime, formatRate, printLocale } from '../i18n/printLocale.ts';
import { ESCPOSBuilder } from './escposBuilder.ts';
import {
  fitColumns,
  type ReportLine,
  renderLinesToPrinter,
  renderLinesToText,
  toPrintable,
  wrapText,
} from './reportLines.ts';

test.each([
  [undefined, ''],
  [12.5, '12.5'],
  ['eins\r\nzwei\tdrei\u0007', 'eins zwei drei '],
  ['Crêpe à la façon, Käse & Spaß', 'Crêpe à la façon, Käse & Spaß'],
  ['Ñandú, cœur, São', 'Nandú, coeur, Sao'],
  ['«Bon» – 20…', '"Bon" - 20...'],
  ['5 € 🥐', '5 ?'],
  ['🍕 🌶️ Pizza 👩🏽‍🍳 Diavolo 🔥, 1️⃣ gross 🇨🇭', 'Pizza Diavolo, 1 gross'],
  ['Ru\u0308hrei, \u202a079 555 01 02\u202c', 'Rührei, 079 555 01 02'],
])('%j prints as %j', (text, printed) => {
  expect(toPrintable(text)).toBe(printed);
});

const x = (count: number) => 'x'.repeat(count);
test.each([
  ['both fit', x(10), '1234567890', [`${x(10)}${' '.repeat(22)}1234567890`]],
  ['the label is cut', x(40), '123456789', [`${x(31)}. 123456789`]],
  ['no room for the label', 'Total', x(38), ['Total', `    ${x(38)}`]],
  ['a label short enough', 'CHF', x(38), [`CHF ${x(38)}`]],
  ['a value too long', 'Total', x(50), ['Total', `${x(41)}.`]],
  ['measured as printed', 'Cœur…', x(33), [`Coeur... ${x(33)}`]],
])('columns when %s', (_name, left, right, lines) => {
  expect(fitColumns(left, right, 42)).toEqual(lines);
});

test.each([
  ['', 42, ['']],
  ['Vielen Dank fürs  Warten', 5, ['Vielen', 'Dank', 'fürs', 'Warten']],
  [`${x(20)} ab`, 8, [x(8), x(8), `${x(4)} ab`]],
  [' '.repeat(20), 8, ['']],
])('%j wraps at %i', (text, width, lines) => {
  expect(wrapText(text, width)).toEqual(lines);
});

const report: ReportLine[] = [
  { kind: 'headline', text: 'Tagesabschluss Filiale', size: 'large' },
  { kind: 'center', text: 'Bäckerei', bold: true },
  { kind: 'columns', left: 'Umsatz', right: 'CHF 9.00' },
  { kind: 'separator', char: '=' },
  { kind: 'blank' },
];

test('a report as text', () => {
  expect(renderLinesToText(report, 32.9)).toEqual([
    '         Tagesabschluss',
    '            Filiale',
    '            Bäckerei',
    'Umsatz                  CHF 9.00',
    '='.repeat(32),
    '',
  ]);
});

test('a report on the printer: sizes and bold end with their line', () => {
  const builder = new ESCPOSBuilder();
  renderLinesToPrinter(builder, report, 32);
  const expected = new ESCPOSBuilder()
    .align('left')
    .align('center')
    .large(true)
    .bold(true)
    .line('Tagesabschluss')
    .line('Filiale')
    .large(false)
    .bold(false)
    .align('left')
    .align('center')
    .bold(true)
    .line('Bäckerei')
    .bold(false)
    .align('left')
    .columns('Umsatz', 'CHF 9.00', 32)
    .separator('=', 32)
    .line();
  expect(builder.toBuffer()).toEqual(expected.toBuffer());
});

test('dates and times follow the print locale', () => {
  const time = new Date(2026, 2, 5, 18, 5);
  expect([printLocale(), printLocale('en'), printLocale('es')]).toEqual(['de-CH', 'en-GB', 'de-CH']);
  expect(formatPrintDate(new Date('?'), 'de-CH')).toBe('—');
  expect([formatPrintDate(time, 'fr-CH'), formatPrintDate(time, 'en-GB')]).toEqual(['05.03.2026', '05/03/2026']);
  expect(formatPrintTime(time, 'tr-TR')).toBe('18:05');
  expect([formatPrintDate(time, 'no locale'), formatPrintTime(time, 'no locale')]).toEqual(['05.03.2026', '18:05']);
  expect(formatPrintDay('2026-03-05T23:59:00Z', 'de-CH')).toBe('05.03.2026');
  expect(formatPrintDay('heute', 'de-CH')).toBe('heute');
});

test.each([
  [15, '15'],
  [7.7, '7.7'],
  [33.333, '33.33'],
])('the rate %d prints as %s', (rate, text) => {
  expect(formatRate(rate)).toBe(text);
});
