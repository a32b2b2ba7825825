/*
 * Checks the summary line of a queued body, from a full one down to none at all.
 */
import { expect, test } from 'vitest';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { summarizePayload } from './payloadSummary.ts';

test('a waiting write is summarised by what it holds', () => {
  // Tips stay out and a payment without an amount counts as 0: 1000 + 550 + 0 gives CHF 15.50.
  const payments = [{ amountCents: 1000, tipCents: 300 }, { amountCents: 550 }, {}];
  const cases = [
    [{ items: [1, 2, 3], payments, tableNumber: '4' }, '3 Artikel · CHF 15.50 · Tisch 4'],
    [{ payments: [] }, 'CHF 0.00'],
    [{ reason: 'Wechselgeld' }, 'Wechselgeld'],
    [{ printerId: 7 }, '—'],
    [{ payments: [null] }, '—'],
    [undefined, '—'],
  ] as const;
  const { t } = useLanguageStore.getState();
  // Each body is kept beside its summary, so a failure shows which case broke.
  expect(cases.map(([body]) => [body, summarizePayload(body, t)])).toEqual(cases);
});
