import { expect, test } from 'vitest';
import { nextStatus, normalizeStatus, statusLabelKey } from './orderRecord.ts';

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

test('staff have a word for each status of an order from outside', () => {
  const statuses = ['DRAFT', 'SUBMITTED', 'ACCEPTED', 'DISPATCHED', 'DELIVERING', 'DELIVERED', 'REJECTED', 'canceled'];
  expect(statuses.filter((status) => !statusLabelKey(status))).toEqual([]);
});
