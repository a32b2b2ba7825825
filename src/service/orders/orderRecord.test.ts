import { expect, test } from 'vitest';
import { nextStatus, normalizeStatus } from './orderRecord.ts';

test('the forward button', () => {
  const steps = [
    ['SUBMITTED', 'CONFIRMED'],
    ['ACCEPTED', 'READY'],
    ['CONFIRMED', 'READY'],
    ['PREPARING', 'READY'],
    ['READY', 'COMPLETED'],
    ['OUT_FOR_DELIVERY', 'COMPLETED'],
    ['DELIVERED', 'COMPLETED'],
    ['DELIVERING', null],
    ['COMPLETED', null],
    ['CANCELLED', null],
    ['DRAFT', null],
    ['?', null],
  ] as const;
  expect(steps.map(([status]) => [status, nextStatus(status)])).toEqual(steps);
  expect(normalizeStatus('DELIVERING')).toBe('DELIVERING');
});
