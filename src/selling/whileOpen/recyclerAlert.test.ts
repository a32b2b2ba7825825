import { afterEach, expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { persistUnbookedRecord } from '../../cart/collected/unbookedCash.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { warnOfUnbookedCash } from './recyclerAlert.ts';

afterEach(() => useNoticeStore.setState({ alerts: [] }));
const shown = () => useNoticeStore.getState().alerts.map(({ text }) => text.split('\n').slice(2));

test.for(['{half', '{}', '[]', null])('a record of %s tells of no cash', async (stored, { service: _ }) => {
  if (stored !== null) await storage.set('cashrecycler_unbooked', stored);
  await warnOfUnbookedCash();
  expect(shown()).toEqual([]);
});

test('cash without a sale is listed with its sum', async ({ service: _ }) => {
  const unbooked = [{ seqNo: 7, amountCents: 1250 }, { seqNo: 8, cashInCents: 700 }, null];
  await storage.set('cashrecycler_unbooked', JSON.stringify(unbooked));
  await warnOfUnbookedCash();
  expect(shown()).toEqual([['2× — CHF 19.50', '• seqNo 7: CHF 12.50', '• seqNo 8: CHF 7.00']]);
});

test('the same cash is told of once a start, and again with what joins it', async ({ service: _ }) => {
  await persistUnbookedRecord({ seqNo: '20', cashInCents: 500, cashOutCents: 0, amountCents: 500, ts: '' });
  await warnOfUnbookedCash();
  await warnOfUnbookedCash();
  expect(shown().length).toBe(1);
  await persistUnbookedRecord({ seqNo: '21', cashInCents: 700, cashOutCents: 0, amountCents: 700, ts: '' });
  await warnOfUnbookedCash();
  expect(shown()[1]).toEqual(['2× — CHF 12.00', '• seqNo 20: CHF 5.00', '• seqNo 21: CHF 7.00']);
});
