import { expect, test } from 'vitest';
import { summarizeEntry } from './entrySummary.ts';

test.each([
  ['/pos/tickets/T%201/pay', { ticketNumber: 'X', payments: [{ amountCents: 500, tipCents: 50 }] }, 'T 1', 550, true],
  ['/pos/tickets/T%/pay', undefined, 'T%', null, false],
  ['/pos/orders', { ticketNumber: 7, amountCents: 300, tipCents: 20 }, '7', 320, true],
  [
    '/pos/orders',
    { items: [{ lineSubtotalCents: 800 }, { lineSubtotalCents: 700 }], discountCents: 2000 },
    null,
    0,
    false,
  ],
  ['/pos/orders', { payments: [], items: [] }, null, null, false],
])('%s with %j', (url, data, ticketNumber, amountCents, withPayment) => {
  expect(summarizeEntry({ id: '12345678-9', url, data })).toMatchObject({
    ticketNumber,
    amountCents,
    withPayment,
    offlineRef: '12345678',
  });
});
