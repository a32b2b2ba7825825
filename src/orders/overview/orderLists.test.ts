import { expect, test } from 'vitest';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readDayStats, readTopProducts, revenueChange, revenueCurve } from './dayStats.ts';
import { countOpenOrders, isOrderPaid, mergeOrders, type OrdersFilter, visibleOrders } from './orderLists.ts';

const at = (minute: number): string => new Date(Date.UTC(2026, 5, 1, 12, minute)).toISOString();

const online: OrderRecord[] = [
  { id: 'rejected', status: 'REJECTED', createdAt: at(59) },
  { id: 'away', status: 'OUT_FOR_DELIVERY', createdAt: at(1), customerName: 'Frau Ammann' },
  { id: 'new', status: 'SUBMITTED', createdAt: at(9), orderNumber: 'ORD-12', referenceNumber: '77' },
];
const qr: OrderRecord[] = [{ id: 'twice', status: 'ACCEPTED', createdAt: at(5), tableNumber: '12 b' }];
const pos: OrderRecord[] = [
  { id: 'twice', status: 'CANCELLED', createdAt: at(5) },
  { id: 'paid', status: 'PAID', createdAt: at(50), ticketNumber: 'T-12' },
  { id: 'gone', status: 'CANCELED', createdAt: at(55) },
  { id: '', status: 'SUBMITTED' },
];

test('orders of three lists stand each once, by what is to be done and then by their age', () => {
  const orders = mergeOrders(online, qr, pos);
  const shown = (filter: OrdersFilter, search = '') => visibleOrders(orders, filter, search).map(({ id }) => id);
  expect(countOpenOrders(orders)).toBe(3);
  const cases: [OrdersFilter, string, string[]][] = [
    ['active', '', ['new', 'twice', 'away']],
    ['completed', '', ['paid']],
    ['cancelled', '', ['gone']],
    ['all', '  ', ['new', 'twice', 'away', 'paid', 'gone', 'rejected']],
    ['all', '12', ['new', 'twice', 'paid']],
    ['all', '12 ', ['twice']],
    ['all', 'AMMANN', ['away']],
    ['all', '77', []],
  ];
  expect(cases.map(([filter, search]) => [filter, search, shown(filter, search)])).toEqual(cases);
});

test('what the service says of the payment counts before all other signs', () => {
  expect(isOrderPaid({ id: '1', paymentStatus: 'OFFEN', paymentIntentId: 'pi' })).toBe(false);
  expect(isOrderPaid({ id: '1', paymentIntentId: 'pi' })).toBe(true);
});

test('the day against yesterday, and how its revenue has grown', () => {
  const change = (revenueTodayCents: unknown, revenueYesterdaySameTimeCents: unknown) =>
    revenueChange(readDayStats({ revenueTodayCents, revenueYesterdaySameTimeCents }));
  expect(change(1000, 1000)).toEqual({ text: '+0.0%', isLess: false });
  expect(change(900, 1000)).toEqual({ text: '-10.0%', isLess: true });
  expect([change(900, 0), change(900, null), change(undefined, 900)]).toEqual([null, null, null]);

  expect(revenueCurve([0, 100, 300], 2)).toBe('0.0,57.0 120.0,43.5 240.0,3.0');
  expect(revenueCurve(readDayStats({ hourlyRevenue: [50, null, 'x'] }).hourlyRevenue, 0)).toBe('0.0,3.0');
  expect([revenueCurve([], 5), revenueCurve([0, 0, 900], 1)]).toEqual(['', '']);
  expect([revenueCurve([100, -50], 1), revenueCurve([-50, 150], 1)]).toEqual([
    '0.0,3.0 240.0,30.0',
    '0.0,57.0 240.0,3.0',
  ]);
  const topProducts = [
    { productName: { de: 'Gipfel' }, quantity: 'x' },
    { productName: 7, quantity: 2 },
  ];
  expect(readTopProducts({ topProducts }).map(({ productName, quantity }) => [productName, quantity])).toEqual([
    ['', 0],
    ['7', 2],
  ]);
});
