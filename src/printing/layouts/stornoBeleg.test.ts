/*
 * Checks the printed storno receipt as readable text, from a full snapshot down to single lines.
 * The storno helper builds a document with fixed defaults, and each test changes only what it is
 * about. Further tests cover special cases in a table, the alignment of the top values in several
 * languages, and damaged input that goes through readStorno first.
 */
import { beforeEach, expect, test } from 'vitest';
import { readable, setShop } from '../../../fixtures/paper.ts';
import { buildStornoBeleg, type StornoRequest } from './stornoBeleg.ts';
import { readStorno, type StornoBeleg, type StornoContent } from './stornoRecord.ts';

/**
 * The default amounts agree with each other: 11933 net and 967 tax make 12900. Fields in more are
 * spread last and so replace a default.
 */
const storno = (content: StornoContent, more: StornoBeleg = {}, request: StornoRequest = {}): string =>
  readable(
    buildStornoBeleg(
      {
        stornoNumber: 'ST-2026-0007',
        originalOrderNumber: 'POS-1009',
        createdAt: new Date(2026, 2, 5, 18, 5).toISOString(),
        reason: 'Falsche Grösse',
        staffName: 'Luca',
        originalTotalCents: 12900,
        originalNetCents: 11933,
        originalTaxCents: 967,
        content,
        ...more,
      },
      request,
    ),
  );

// The language test below switches the shop several times, so each test starts again from German.
beforeEach(() => setShop('de'));

test('a shop takes a part of a sale back from a customer it does not know', async () => {
  // The amounts fit together: 5900 and 2 * 150 make the 6200 going back, split into 5700 on the
  // card and 500 in cash. The empty third item has neither name nor price and must still print.
  const paper = storno(
    {
      items: [
        { quantity: 1, productName: 'Käsemesser mit Griff aus Nussbaum', lineGrossCents: 5900 },
        { name: 'Schachtel', unitPriceCents: 150, quantity: 2 },
        {},
      ],
      isFullRefund: false,
      refundCents: 6200,
      refundMethod: 'CARD',
      cardSplitVersion: 1,
      cardRefundCents: 5700,
      cashRefundCents: 500,
    },
    {},
    {
      businessName: 'Messerschmiede Sonnegg',
      address: 'Marktgasse 12\n8400 Winterthur',
      retailStorno: true,
      settings: { vatNumber: 'CHE-1' },
    },
  );
  // The file matcher works asynchronously; without await the test could end before the comparison.
  await expect(paper).toMatchFileSnapshot('receipts/storno.txt');
});

// Each row holds a title, the content, texts that must appear and texts that must not. In the tax
// case the lines come to 10000 and 9000 go back, so nine tenths of each tax remain: 5000 * 8.1 /
// 108.1 * 0.9 gives 337, 500 * 2.6 / 102.6 * 0.9 gives 11, and 9000 - 337 - 11 leaves 8652 net.
// The margin-taxed watch adds no tax, though its rate is 8.1 too.
test.each<[string, StornoContent, string[], string[]]>([
  ['a whole order', {}, ['STORNO-BETRAG:                  CHF 129.00'], ['von Original', 'KUNDE', 'RETOURE']],
  [
    'goods of several tax rates, a part of them used',
    {
      items: [
        { productName: 'Filet', lineGrossCents: 5000, taxRatePercent: 8.1 },
        { productName: 'Brot', lineGrossCents: 500, taxRatePercent: 2.6 },
        { productName: 'Uhr', lineGrossCents: 4500, taxRatePercent: 8.1, marginSchemeApplied: true },
      ],
      refundCents: 9000,
    },
    [
      'Netto:                           CHF 86.52\nMwSt 8.1%:                        CHF 3.37\nMwSt 2.6%:                        CHF 0.11\n',
      'Margenbesteuerung',
    ],
    [],
  ],
  [
    'all of it back on the card',
    { cardSplitVersion: 1, cardRefundCents: 3000, cashRefundCents: 0 },
    [],
    ['Davon Karte', 'Davon bar'],
  ],
  [
    'a customer who gave a name',
    { customer: { firstName: ' Ada ', lastName: '', phone: '079 555 01 02' }, sellerName: 'Sandra' },
    ['Name: Ada\n', `Adresse: ${'_'.repeat(24)}\n`, 'Tel: 079 555 01 02\n', 'VERKÄUFER: Sandra\n'],
    [],
  ],
])('%s', (_name, content, printed, missing) => {
  const paper = storno(content);
  for (const part of printed) expect(paper).toContain(part);
  for (const part of missing) expect(paper).not.toContain(part);
});

// For each value the first line that ends with it is taken, skipping a line that is nothing but
// the value, as the number under the barcode may be. Bracketed parts are cut out before measuring,
// and one shared column leaves a single entry in the set.
test('the three values at the top stand in line in each language', () => {
  for (const language of ['de', 'fr', 'it', 'en', 'tr'] as const) {
    setShop(language);
    const lines = storno({}).split('\n');
    const columns = ['ST-2026-0007', 'POS-1009', '05.03.2026, 18:05'].map((value) =>
      lines
        .find((line) => line.endsWith(value) && line !== value)
        ?.replace(/\[.*\]/, '')
        .indexOf(value),
    );
    expect(new Set(columns).size, language).toBe(1);
  }
});

test('what is broken in the document is left out, and the rest prints', () => {
  // The null item disappears. Numbers sent as text still count, and the unusable lineGrossCents
  // gives way to 2 * 500, hence 10.00. An object as name prints as "-".
  const items = [
    null,
    { quantity: '2', productName: 'Bier', lineGrossCents: 'x', unitPriceCents: '500' },
    { name: {} },
  ];
  const content = { items, refundCents: {}, refundMethod: 7, customer: { firstName: 7, phone: {} } };
  // The refund amount is an object here, so the total has to come from the original 1000 cents.
  const sent = { stornoNumber: 12, reason: {}, originalTotalCents: '1000', originalNetCents: 'x', content };
  const paper = readable(buildStornoBeleg(readStorno(sent as unknown as StornoBeleg), {}));
  expect(paper).toMatch(/2x Bier +CHF 10\.00\n1x - +CHF 0\.00/);
  expect(paper).toMatch(/STORNO-BETRAG: +CHF 10\.00/);
  expect(paper).toContain('Name: 7\n');
  expect(paper).not.toMatch(/undefined|null|NaN|object/);
  // Content that is no object at all is read as an empty item list and no customer.
  expect(readStorno({ content: 'weg' } as unknown as StornoBeleg)).toEqual({ content: { items: [], customer: null } });
});
