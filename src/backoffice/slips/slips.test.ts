/*
 * Compares the repair and special order slips with stored text files, after turning the printer
 * bytes back into readable text, and checks how long texts are broken into lines. One sample
 * repair serves all the slips.
 */
import { expect, test } from 'vitest';
import { readable } from '../../../fixtures/paper.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { getTranslation } from '../../i18n/texts.ts';
import { buildRepairCompletionReceipt, buildRepairReceipt } from './repairSlips.ts';
import { buildSpecialOrderReceipt } from './specialOrderSlip.ts';
import { wrap } from './wrap.ts';

const t: Translate = (key, parameters) => getTranslation('de', key, parameters);
const createdAt = new Date(2026, 2, 5, 14, 7).toISOString();

/**
 * The defect holds a line break of its own and a sentence too long for one line, so both kinds of
 * break appear on the paper.
 */
const repair = {
  repairNumber: 'REP-2026-0042',
  restaurantName: 'Bijouterie Sonnegg',
  customerName: 'Łucja Şahin',
  objectLabel: 'Damenuhr Tissot',
  serialNumber: 'T035210',
  defect: 'Bleibt stehen.\nBand kürzen um zwei Glieder, das kleine Ziffernblatt reinigen',
  t,
};

test('a repair that was taken in: one part for the customer, one for the piece', async () => {
  const paper = buildRepairReceipt({
    ...repair,
    customerPhone: '079 555 12 34',
    accessories: 'Etui, Garantiekarte',
    estimateCents: 1234,
    createdAt,
  });
  await expect(readable(paper.toBuffer())).toMatchFileSnapshot('samples/repair.txt');
});

test('a repair that goes home', async () => {
  const paper = readable(buildRepairCompletionReceipt({ ...repair, amountCents: 8500 }).toBuffer());
  await expect(paper).toMatchFileSnapshot('samples/repairCompletion.txt');
  // An amount of 0 prints no line at all, rather than one over nothing.
  expect(readable(buildRepairCompletionReceipt({ ...repair, amountCents: 0 }).toBuffer())).not.toContain('Betrag');
});

test('a special order', async () => {
  // The repair lends its names and translator; its other fields are not read by this slip.
  const paper = buildSpecialOrderReceipt({
    ...repair,
    specialNumber: 'SO-2026-0007',
    description: 'Collier Weissgold 45 cm',
    targetCents: 90000,
    depositCents: 30000,
    notes: 'Geschenk: nicht anrufen',
    createdAt,
  });
  await expect(readable(paper.toBuffer())).toMatchFileSnapshot('samples/specialOrder.txt');
});

test('texts are broken between words, and a longer word stands alone', () => {
  // At width 5, ab cd just fits once its double space is one. The line break ends that line
  // although more text follows, and the word of ten letters is kept whole.
  expect(wrap('ab  cd\nef ghijklmnop q', 5)).toEqual(['ab cd', 'ef', 'ghijklmnop', 'q']);
  // Blank text gives no lines, which is why the slips can wrap an empty value without asking
  // first.
  expect(wrap(' \n')).toEqual([]);
});
