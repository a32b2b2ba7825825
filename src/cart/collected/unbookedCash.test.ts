import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { persistUnbookedRecord } from './unbookedCash.ts';

const cash = (seqNo: string) => ({ seqNo, cashInCents: 5000, cashOutCents: 550, amountCents: 4450, ts: '2026-01-05' });

test('cash in the machine is never written over', async ({ service: _ }) => {
  expect([await persistUnbookedRecord(cash('1')), await persistUnbookedRecord(cash('2'))]).toEqual([true, true]);
  expect(JSON.parse(String(await storage.get('cashrecycler_unbooked')))).toEqual([cash('1'), cash('2')]);
  await storage.set('cashrecycler_unbooked', '{"seqNo":"0"}');
  expect(await persistUnbookedRecord(cash('3'))).toBe(false);
  expect(await storage.get('cashrecycler_unbooked')).toBe('{"seqNo":"0"}');
});
