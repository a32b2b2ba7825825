import { expect, test } from 'vitest';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { ageText, KITCHEN_COLUMNS, nextInColumn, ordersIn } from './kitchenColumns.ts';

test('every order that the kitchen works on stands in a column', () => {
  const columnOf = (status: string) =>
    KITCHEN_COLUMNS.filter((column) => ordersIn(column, [{ id: '1', status }], {}).length).map(({ key }) => key);
  const cases = {
    SUBMITTED: ['new'],
    ACCEPTED: ['new'],
    CONFIRMED: ['new'],
    PREPARING: ['preparing'],
    READY: ['ready'],
    OUT_FOR_DELIVERY: ['ready'],
    COMPLETED: [],
    CANCELLED: [],
  };
  expect(Object.fromEntries(Object.keys(cases).map((status) => [status, columnOf(status)]))).toEqual(cases);
});

test('how old an order is', () => {
  const age = (seconds: number) => ageText({ id: '1', createdAt: new Date(0).toISOString() }, seconds * 1000);
  expect([30, 60, 59 * 60, 75 * 60, 120 * 60].map(age)).toEqual(['', '1m', '59m', '1h 15m', '2h 0m']);
  expect(ageText({ id: '1' }, 0)).toBe('');
});

test('an urgent order comes next, else the oldest that is for now', () => {
  const at = (minute: number) => new Date(Date.UTC(2026, 5, 1, 12, minute)).toISOString();
  const orders: OrderRecord[] = [
    { id: 'later', createdAt: at(1), scheduledFor: at(59) },
    { id: 'young', createdAt: at(9) },
    { id: 'old', createdAt: at(5) },
    { id: 'urgent', createdAt: at(10), priority: 'HIGH' },
  ];
  expect([nextInColumn(orders)?.id, nextInColumn(orders.slice(0, 3))?.id]).toEqual(['urgent', 'old']);
  expect(nextInColumn(orders.slice(0, 1))).toBeUndefined();
});
