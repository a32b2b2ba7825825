import { expect, test } from 'vitest';
import type { OrderRecord } from './orderRecord.ts';
import { readOrder, readOrders } from './readOrder.ts';

/** As it comes from outside, whatever it holds. */
const sent = (fields: object) => ({ id: '1', ...fields }) as OrderRecord;

const roesti = { productName: 'Rösti', quantity: 1 };

test('what is broken in an order is left out, and the rest can be shown', () => {
  const whole = { source: 'WEB', customerName: null, items: [{ productName: 'Rösti', quantity: 2, note: null }] };
  const cases: [object, object][] = [
    [whole, whole],
    [{ status: 'READY' }, { status: 'READY' }],
    [
      { tableNumber: 7, customerName: { first: 'Nina' }, couponCode: 12 },
      { tableNumber: '7', customerName: null, couponCode: '12' },
    ],
    [
      { totalCents: '1250', tipCents: 'viel', roundingCents: {}, discountCents: '', refundedCents: true },
      { totalCents: 1250, tipCents: null, roundingCents: null, discountCents: null, refundedCents: null },
    ],
    [
      { items: [null, [], { productId: {}, productName: 'Rösti', note: ['x'] }] },
      { items: [{ ...roesti, productId: null, note: null }] },
    ],
    [
      { items: [{ ...roesti, course: '2', measuredQty: '0.35', lineGrossCents: 'x' }] },
      { items: [{ ...roesti, course: 2, measuredQty: 0.35, lineGrossCents: null }] },
    ],
    [
      { items: {}, payments: [null] },
      { items: null, payments: [] },
    ],
    [
      {
        payments: [{ paymentType: { id: 'c', code: 7 } }, { paymentType: null }, { amountCents: '5', paymentType: 3 }],
      },
      {
        payments: [
          { paymentType: { id: 'c', code: '7' } },
          { paymentType: null },
          { amountCents: 5, paymentType: null },
        ],
      },
    ],
    [
      { items: 0, payments: '', heldCourses: '2,3', firedCourses: [1] },
      { items: null, payments: null, heldCourses: null, firedCourses: [1] },
    ],
    [{ firedCourses: [null, '2', {}, 3] }, { firedCourses: [2, 3] }],
    [
      { businessCustomer: { companyName: {}, postalCode: 8400 } },
      { businessCustomer: { companyName: null, postalCode: '8400' } },
    ],
    [{ businessCustomer: 'Muster AG' }, { businessCustomer: null }],
  ];
  expect(cases.map(([fields]) => [fields, readOrder(sent(fields))])).toEqual(
    cases.map(([fields, read]) => [fields, { id: '1', ...read }]),
  );
  expect(readOrders([null as never, sent({ id: undefined }), sent({})])).toEqual([{ id: '1' }]);
});

test('no dish is lost for what is not known of it: there is one at least, and it is called something', () => {
  const cases: [line: object, quantity: number, name: string][] = [
    [{ productName: 'Rösti', quantity: '2' }, 2, 'Rösti'],
    [{ productName: 'Rösti' }, 1, 'Rösti'],
    [{ productName: 'Rösti', quantity: null }, 1, 'Rösti'],
    [{ productName: 'Rösti', quantity: 'zwei' }, 1, 'Rösti'],
    [{ productName: 'Rösti', quantity: 0 }, 0, 'Rösti'],
    [{ productName: 7, quantity: 3 }, 3, '7'],
    [{ productName: null, name: 'Salat', quantity: 3 }, 3, 'Salat'],
    [{ productName: {}, quantity: 3 }, 3, '?'],
    [{}, 1, '?'],
  ];
  const read = readOrder(sent({ items: cases.map(([line]) => line) }))?.items;
  expect(read?.map(({ quantity, productName }) => [quantity, productName])).toEqual(
    cases.map(([, quantity, name]) => [quantity, name]),
  );
});

test('of thousands of lines and payments, none is copied that is as it should be', () => {
  const order = { items: [roesti], payments: [{ amountCents: 5, paymentType: { id: 'c', name: 'Bar' } }] };
  const { items, payments } = readOrder(sent(order)) ?? {};
  expect(items?.[0]).toBe(roesti);
  expect(payments?.[0]).toBe(order.payments[0]);
});
