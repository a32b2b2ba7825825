import { expect, test } from 'vitest';
import { zCashNotCounted, zCloseBody, zCloseGate, zServerSealedCountDespiteNoCount } from './zCloseRules.ts';

test.each([
  [null, 100, 100, 'choose'],
  ['pieces', 100, 100, 'choose'],
  ['manual', 0, 0, 'ok'],
  ['count', 0, 1, 'confirm_zero'],
  ['count', 0, 0.4, 'ok'],
  ['amount', Number.NaN, 1, 'confirm_zero'],
  ['amount', 5, 1, 'ok'],
])('%s with %d of %d asks: %s', (mode, counted, expected, gate) => {
  expect(zCloseGate(mode, counted, expected)).toBe(gate);
});

test('a close without count never carries one', () => {
  expect(zCloseBody('not_counted', 5000, undefined)).toEqual({ actualCashCents: null, cashCounted: false, notes: '' });
  expect(zCloseBody('counted', -500, 'x', true)).toEqual({
    actualCashCents: 0,
    cashCounted: true,
    notes: 'x',
    forceCloseWithOpenTickets: true,
  });
  expect(zCloseBody('counted', 250.6, '').actualCashCents).toBe(251);
});

test.each([
  [{ cashCountCents: null }, true],
  [{}, false],
  [{ cashCounted: false, cashCountCents: 100 }, true],
  [{ cashCounted: true, cashCountCents: 0 }, false],
  ['not counted', false],
])('%j was not counted: %s', (report, notCounted) => {
  expect(zCashNotCounted(report)).toBe(notCounted);
});

test.each([
  [{ cashCountCents: 0 }, 'not_counted', true],
  [{ cashCountCents: 0 }, 'counted', false],
  [{ cashCountCents: null }, 'not_counted', false],
  [{ cashCountCents: '0' }, 'not_counted', false],
] as const)('%j after "%s" was counted by the service: %s', (answer, state, sealed) => {
  expect(zServerSealedCountDespiteNoCount(answer, state)).toBe(sealed);
});
