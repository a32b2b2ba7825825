import { beforeEach, expect, test } from 'vitest';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { loadedContent } from './loadedContent.ts';
import {
  noteVoucherCartLeft,
  resetVoucherMarks,
  storedTicketDiscountCents,
  ticketDiscountOnLoad,
} from './ticketDiscount.ts';

const ticket = (fields: Partial<Record<keyof OrderRecord, unknown>> = {}): OrderRecord =>
  ({
    id: 't',
    ticketNumber: '7',
    ticketStatus: 'SAVED',
    items: [{ lineGrossCents: 1200 }, { lineGrossCents: 800 }],
    discountCents: 200,
    totalCents: 1800,
    roundingCents: 0,
    ...fields,
  }) as OrderRecord;

test.each<[Parameters<typeof ticket>[0], number]>([
  [{}, 200],
  [{ ticketStatus: undefined, roundingCents: null }, 200],
  [{ totalCents: 1805, roundingCents: 5 }, 200],
  [{ totalCents: 1790 }, 0],
  [{ discountCents: '200' }, 0],
  [{ ticketStatus: 'PAID' }, 0],
  [{ ticketNumber: '' }, 0],
  [{ items: [{ lineGrossCents: 2000 }, {}] }, 0],
  [{ discountCents: 2100, totalCents: -100 }, 0],
  [{ payable: { pricingVersion: 1, totalCents: 1800, payableCents: 1800, unitPriceProjected: true } }, 0],
])('of a ticket with %j the discount %i comes back', (fields, cents) => {
  expect(storedTicketDiscountCents(ticket(fields))).toBe(cents);
});

beforeEach(resetVoucherMarks);
const leave = (id: string, discountCents: number) =>
  noteVoucherCartLeft({ voucherCode: 'V', ...loadedContent({ id, ticketNumber: '7' }) }, discountCents);
const restored = { cents: 200, voucherSuspectedCents: 0 };

test('a discount that was a voucher is held back once', () => {
  leave('t', 200);
  expect(ticketDiscountOnLoad(ticket())).toEqual({ cents: 0, voucherSuspectedCents: 200 });
  expect(ticketDiscountOnLoad(ticket())).toEqual(restored);

  leave('t', 500);
  expect(ticketDiscountOnLoad(ticket())).toEqual(restored);

  leave('t', 200);
  ticketDiscountOnLoad(ticket({ discountCents: 0 }));
  expect(ticketDiscountOnLoad(ticket())).toEqual(restored);
});

test('the fifty tickets used last are remembered', () => {
  for (let index = 0; index < 50; index += 1) leave(`t${index}`, 200);
  leave('t0', 200);
  leave('t50', 200);
  const heldBack = (id: string) => ticketDiscountOnLoad(ticket({ id })).voucherSuspectedCents;
  expect(['t0', 't1', 't2', 't50'].map(heldBack)).toEqual([200, 0, 200, 200]);
});
