import { expect, test } from 'vitest';
import type { OrderRecord } from './orderRecord.ts';
import { readOrder, readOrders } from './readOrder.ts';

/** As it comes from outside, whatever it holds. */
const sent = (fields: object) => ({ id: '1', ...fields }) as OrderRecord;

test('what is broken in an order is left out, and the rest can be shown', () => {
  const whole = { source: 'WEB', customerName: null, items: [{ productName: 'Rösti', quantity: 2, note: null }] };
  const cases: [object, object][] = [
    [whole, whole],
    [{ status: 'READY' }, { status: 'READY' }],
    [
      { tableNumber: 7, customerName: { first: 'Nina' } },
      { tableNumber: '7', customerName: null },
    ],
    [
      { items: [null, { productId: {}, productName: 'Rösti', note: ['x'] }] },
      { items: [{ productId: null, productName: 'Rösti', note: null }] },
    ],
    [
      { items: [{ quantity: '2' }, { quantity: {} }, { quantity: null }] },
      { items: [{ quantity: 2 }, { quantity: 0 }, { quantity: null }] },
    ],
    [
      { items: {}, payments: [null] },
      { items: null, payments: [] },
    ],
    [
      { payments: [{ paymentType: { id: 'c', code: 7 } }, { paymentType: null }] },
      { payments: [{ paymentType: { id: 'c', code: '7' } }, { paymentType: null }] },
    ],
    [
      { items: 0, payments: '', heldCourses: '2,3', firedCourses: [1] },
      { items: null, payments: null, heldCourses: null, firedCourses: [1] },
    ],
  ];
  expect(cases.map(([fields]) => [fields, readOrder(sent(fields))])).toEqual(
    cases.map(([fields, read]) => [fields, { id: '1', ...read }]),
  );
  expect(readOrders([null as never, sent({ id: undefined }), sent({})])).toEqual([{ id: '1' }]);
});
