/*
 * Checks how queue entries become the rows of parked tickets: which are picked, when one is marked
 * stuck, how odd bodies are read, and which count as paid.
 */
import { expect, test } from 'vitest';
import { pendingParksOf, unpaidParksOf } from './pendingParks.ts';

/**
 * The lower-case method and the query in the address must not keep an entry from being seen as a
 * park.
 */
const park = { id: '3f0c2b1a-1111', method: 'post', url: '/pos/orders/save-ticket?lang=de', createdAt: 5, attempts: 9 };

test('only parked tickets are listed, and those that alone do not get through are marked', () => {
  const others = [
    { ...park, url: '/pos/orders' },
    { ...park, method: 'PUT' },
  ];
  // Transient tries do not count towards the limit of 8: 9 - 1 = 8 reaches it, 9 - 2 = 7 does not.
  const queue = [...others, { ...park, transientAttempts: 1 }, { ...park, transientAttempts: 2 }];
  expect(pendingParksOf(queue, { maxAttempts: 8 }).map(({ stuck }) => stuck)).toEqual([true, false]);
  expect(pendingParksOf(queue).map(({ stuck }) => stuck)).toEqual([false, false]);
});

test('a park shows what is known of it, however odd its body', () => {
  // The subtotal is 900, as 'x' counts as 0. A discount of 100 leaves 800, and one of 2000 stops
  // at 0. The second line falls back to the name "?" and quantity 1.
  const items = [
    { productName: 'Tee', quantity: 2, lineSubtotalCents: 900 },
    { quantity: 0, lineSubtotalCents: 'x' },
  ];
  const cases = [
    [
      { items, discountCents: 100, tableNumber: 5, customerName: '' },
      { totalCents: 800, tableNumber: '5', customerName: null },
    ],
    [
      { items, discountCents: 2000, orderId: 'o1' },
      { totalCents: 0, orderId: 'o1' },
    ],
    [{ items: [] }, { totalCents: null, items: [] }],
    [null, { totalCents: null, items: [], offlineRef: '3f0c2b1a' }],
  ] as const;
  for (const [data, shown] of cases) expect(pendingParksOf([{ ...park, data }])).toMatchObject([shown]);
  expect(pendingParksOf([{ ...park, data: { items } }])[0]?.items).toEqual([
    { name: 'Tee', quantity: 2, optionsText: null },
    { name: '?', quantity: 1, optionsText: null },
  ]);
});

test('a ticket that was paid here since waits for nobody to pay it', () => {
  // Only a payment takes the ticket it waits for off the list. The pager write waits for "other"
  // too, yet that ticket stays.
  const payment = { ...park, id: 'paid', url: '/pos/tickets/T-105/pay', waitsFor: park.id };
  const pager = { ...park, id: 'pager', method: 'PUT', url: '/pos/orders/o2/pager', waitsFor: 'other' };
  const queue = [park, { ...park, id: 'other' }, payment, pager];
  expect(unpaidParksOf(queue).map(({ id }) => id)).toEqual(['other']);
});
