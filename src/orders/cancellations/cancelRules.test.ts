import { expect, test } from 'vitest';
import { planCancelBons } from './cancelBons.ts';
import { noticeItems, noticeView } from './cancelNotice.ts';
import { type HeardVia, isCustomerCancel, isStaleForFallback, newerOrder, pruneReported } from './cancelRules.ts';

const hours = (count: number) => new Date(count * 3_600_000).toISOString();

test('only what a customer cancelled of an order from outside counts', () => {
  const cancelled = { id: '1', status: 'CANCELLED', cancelledBy: ' Customer ' };
  const cases: [object, HeardVia, object | undefined, boolean][] = [
    [cancelled, 'poll', undefined, true],
    [{ ...cancelled, cancelledBy: 'staff' }, 'poll', undefined, false],
    [{ ...cancelled, source: 'pos_ticket' }, 'poll', undefined, false],
    [{ ...cancelled, status: 'SUBMITTED' }, 'socket_order', undefined, false],
    [{ ...cancelled, status: 'SUBMITTED' }, 'socket_cancelled', {}, false],
    [{ id: '1' }, 'socket_cancelled', { cancelledBy: 'customer' }, true],
    [cancelled, 'socket_cancelled', { cancelledBy: 'owner' }, false],
    [cancelled, 'socket_cancelled', { previousStatus: 'DRAFT' }, false],
  ];
  expect(cases.map(([order, via, event]) => [order, via, event, isCustomerCancel(order, via, event)])).toEqual(cases);
});

test('a cancellation is old news after a day, unless the order is still to come', () => {
  const now = Date.parse(hours(48));
  const isStale = (more: object) => isStaleForFallback({ id: '1', cancelledAt: hours(23), ...more }, now);
  expect([isStale({}), isStale({ cancelledAt: hours(25) }), isStale({ cancelledAt: 'x' })]).toEqual([
    true,
    false,
    false,
  ]);
  expect([isStale({ scheduledFor: hours(49) }), isStale({ scheduledFor: hours(47) })]).toEqual([false, true]);
});

test('an order keeps the lines that a later record lacks', () => {
  const items = [{ productName: 'Rösti' }];
  expect(newerOrder({ id: '1', items, note: 'warm' }, { id: '1', items: [], status: 'CANCELLED' })).toEqual({
    id: '1',
    items,
    note: 'warm',
    status: 'CANCELLED',
  });
});

test('the newest 300 announcements of a week are remembered', () => {
  const days = (count: number) => count * 86_400_000;
  const many = Object.fromEntries(Array.from({ length: 301 }, (_, at) => [`order ${at}`, days(9) + at]));
  const kept = pruneReported({ ...many, old: days(3), odd: 'yesterday' }, days(10));
  expect([Object.keys(kept).length, kept.old, kept.odd, kept['order 0']]).toEqual([
    300,
    undefined,
    undefined,
    undefined,
  ]);
});

test('who printed an order gets what stood on the bon', () => {
  const soup = { productName: 'Suppe', categoryId: 'warm' };
  const tea = { productName: 'Tee', categoryId: 'drinks' };
  const kitchen = { id: 'k', name: 'Küche', categoryIds: ['warm'] };
  const bar = { id: 'b', name: 'Bar', categoryIds: ['drinks'] };
  const counter = { id: 'c', name: 'Theke', categoryIds: [] };
  const plan = (more: object) =>
    planCancelBons({
      kitchenPrinted: true,
      receiptPrinted: false,
      printers: [kitchen, bar, counter],
      receiptPrinter: counter,
      items: [soup, tea],
      ...more,
    }).map(({ printerName, items }) => `${printerName}: ${items.map(({ productName }) => productName).join()}`);
  expect(plan({})).toEqual(['Küche: Suppe', 'Bar: Tee']);
  expect(plan({ items: [soup], receiptPrinted: true })).toEqual(['Küche: Suppe', 'Theke: Suppe']);
  expect(plan({ receiptPrinted: true, receiptPrinter: bar })).toEqual(['Küche: Suppe', 'Bar: Suppe,Tee']);
  expect(plan({ items: [{ productName: 'Menü' }] })).toEqual(['Küche: Menü', 'Bar: Menü']);
  expect(plan({ kitchenPrinted: false })).toEqual([]);
});

test('the notice shows measured dishes by their weight, and leaves out what has no name', () => {
  const lines = noticeItems([
    { name: 'Käse', measuredQty: 0.35, unit: 'kg' },
    { quantity: 0, productName: 'Tee' },
    {},
    7,
  ]);
  expect(lines).toMatchObject([
    { measured: '0.35 kg', productName: 'Käse' },
    { quantity: 1, measured: null },
  ]);
  expect(noticeView({ id: '1', tableNumber: '-', scheduledFor: hours(1), isScheduled: false })).toMatchObject({
    tableNumber: null,
    scheduledFor: null,
    moneyCaptured: false,
    items: [],
  });
});
