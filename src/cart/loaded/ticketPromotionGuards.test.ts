import { expect, test } from 'vitest';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { type Promotion, sanitizePromotion } from '../promotions/promotion.ts';
import { usePromotionsStore } from '../promotions/promotionsStore.ts';
import {
  storedFreeItemPromoReference,
  ticketAllowsLinePromotions,
  ticketLineIsPlain,
  ticketPromoTotalCents,
} from './ticketPromotionGuards.ts';

const ticket = {
  id: 't1',
  ticketNumber: 'T-1',
  ticketStatus: 'SAVED',
  totalCents: 1250,
  roundingCents: 5,
  items: [{ lineGrossCents: 1000 }, { lineGrossCents: 245 }],
};

test.each<[object, boolean]>([
  [{}, true],
  [{ discountCents: '0' }, true],
  [{ totalCents: undefined, items: [{}] }, true],
  [{ totalCents: 12.5, items: [{}] }, true],
  [{ roundingCents: 0 }, false],
  [{ items: [{ lineGrossCents: 1245 }, {}] }, false],
  [{ items: [] }, false],
  [{ ticketNumber: '' }, false],
  [{ ticketStatus: 'PAID' }, false],
  [{ discountCents: 200 }, false],
  [{ businessCustomerId: 'b1' }, false],
  [{ payments: [{ amountCents: 100 }] }, false],
  [{ amountPaidCents: 100 }, false],
  [{ paymentState: 'AUTHORIZED' }, false],
  [{ paymentIntentId: 'pi' }, false],
])('a ticket with %j may take promotions: %s', (fields, allowed) => {
  expect(ticketAllowsLinePromotions({ ...ticket, ...fields } as OrderRecord)).toBe(allowed);
});

test.each<[object, unknown, unknown, boolean]>([
  [{ lineGrossCents: 900 }, 450, 2, true],
  [{ lineGrossCents: 900 }, 450, '2', true],
  [{ lineGrossCents: 850 }, 450, 2, false],
  [{ lineGrossCents: 0 }, 0, 2, false],
  [{ lineGrossCents: 900, promotionId: 'p' }, 450, 2, false],
  [{ lineGrossCents: 900, measuredQty: 0 }, 450, 2, false],
  [{ lineGrossCents: 900, overrideUnitCents: 450 }, 450, 2, false],
  [{ lineGrossCents: 900, itemDiscount: { type: 'FIXED', value: 0 } }, 450, 2, false],
  [{ lineGrossCents: 900, productId: null }, 450, 2, false],
])('a stored line %j at %s × %s is plain: %s', (fields, unitCents, quantity, plain) => {
  expect(ticketLineIsPlain({ productId: 'coffee', ...fields } as OrderLine, unitCents, quantity)).toBe(plain);
});

test('ticket promotions add up', () => {
  const line = (discountCents: unknown) => ({ ticketPromo: { discountCents } });
  const lines = [line(90), line(0), line('x'), line(-5), {}] as unknown as CartLine[];
  expect(ticketPromoTotalCents(lines)).toBe(90);
  expect(ticketPromoTotalCents(undefined)).toBe(0);
});

test('a free item of a promotion that still runs is recognised', () => {
  const base = { id: 'off', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL' };
  const free = {
    ...base,
    id: 'free',
    discountType: 'FREE_ITEM',
    scope: 'PRODUCT',
    productIds: ['a'],
    minOrderCents: 1,
  };
  usePromotionsStore.setState({ promotions: [base, free].map(sanitizePromotion) as Promotion[] });
  const found = ['free', 'off', 'gone', '', null].filter((promotionId) =>
    storedFreeItemPromoReference({ promotionId }),
  );
  expect(found).toEqual(['free']);
});
