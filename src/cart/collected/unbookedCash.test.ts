import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { persistUnbookedRecord } from './unbookedCash.ts';

const cash = (seqNo: string) => ({ seqNo, cashInCents: 5000, cashOutCents: 550, amountCents: 4450, ts: '2026-01-05' });

test('cash in the machine is never written over, and each transaction stands once', async ({ service: _ }) => {
  const kept = await Promise.all([cash('1'), cash('2'), cash('1')].map(persistUnbookedRecord));
  expect(kept).toEqual([true, true, true]);
  expect(JSON.parse(String(await storage.get('cashrecycler_unbooked')))).toEqual([cash('2'), cash('1')]);
});
