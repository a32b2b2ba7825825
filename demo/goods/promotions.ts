import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface PromotionRecord {
  id: string;
  name: string;
  badgeText: string | null;
  discountType: 'PERCENTAGE' | 'FIXED_AMOUNT' | 'SPECIAL_PRICE' | 'BUNDLE_X_FOR_Y' | 'FREE_ITEM';
  discountValue: number;
  specialPriceCents: number | null;
  bundleBuy: number | null;
  bundlePay: number | null;
  minOrderCents: number;
  scope: 'ALL' | 'CATEGORY' | 'PRODUCT';
  categoryIds: string[];
  productIds: string[];
  channels: string[] | null;
  weekdays: number[];
  startTime: string | null;
  endTime: string | null;
  validFrom: string | null;
  validUntil: string | null;
  createdAt: string;
  isActive: boolean;
}

const promotion = (fields: Pick<PromotionRecord, 'id' | 'name'> & Partial<PromotionRecord>): PromotionRecord => ({
  badgeText: null,
  discountType: 'PERCENTAGE',
  discountValue: 0,
  specialPriceCents: null,
  bundleBuy: null,
  bundlePay: null,
  minOrderCents: 0,
  scope: 'PRODUCT',
  categoryIds: [],
  productIds: [],
  channels: null,
  weekdays: [],
  startTime: null,
  endTime: null,
  validFrom: null,
  validUntil: null,
  createdAt: '2026-01-05T08:00:00.000Z',
  isActive: true,
  ...fields,
});

export const promotions = [
  promotion({ id: 'promo-torte', name: 'Torte der Woche', discountValue: 10, productIds: ['rueeblitorte'] }),
  promotion({
    id: 'promo-weggli',
    name: 'Weggli-Sack',
    discountType: 'BUNDLE_X_FOR_Y',
    bundleBuy: 6,
    bundlePay: 5,
    productIds: ['weggli'],
  }),
  promotion({
    id: 'promo-pizza',
    name: 'Pizza zum Mitnehmen',
    discountType: 'FIXED_AMOUNT',
    discountValue: 200,
    productIds: ['pizza-margherita', 'pizza-prosciutto'],
    channels: ['POS', 'PICKUP'],
  }),
  promotion({
    id: 'promo-suppe',
    name: 'Suppe am Nachmittag',
    discountType: 'SPECIAL_PRICE',
    specialPriceCents: 500,
    productIds: ['tagessuppe'],
    startTime: '14:00',
    endTime: '17:00',
  }),
  promotion({
    id: 'promo-ristretto',
    name: 'Ristretto geschenkt',
    discountType: 'FREE_ITEM',
    discountValue: 1,
    minOrderCents: 3000,
    productIds: ['ristretto'],
  }),
];

export function servePromotions(app: FastifyInstance, shop: Shop): void {
  const changed = () => void shop.events.emit('promotions:updated');
  const find = (id: string) => {
    const at = shop.promotions.findIndex((each) => each.id === id);
    if (at < 0) throw new Refusal(404, 'promotion_not_found');
    return at;
  };

  app.get('/pos/promotions/active', () => shop.promotions.filter(({ isActive }) => isActive));
  app.get('/pos/promotions', () => shop.promotions);
  app.post<{ Body: Partial<PromotionRecord> & { timeFrom?: string; timeTo?: string } }>(
    '/pos/promotions',
    ({ body }) => {
      const { timeFrom = null, timeTo = null, name = '', ...fields } = body ?? {};
      if (!name || !(fields.discountValue && fields.discountValue > 0)) throw new Refusal(400, 'invalid_promotion');
      const created = promotion({
        ...fields,
        name,
        id: shop.id(),
        startTime: timeFrom,
        endTime: timeTo,
        createdAt: new Date(shop.now()).toISOString(),
      });
      shop.promotions.push(created);
      changed();
      return created;
    },
  );
  app.put<{ Params: { id: string }; Body: { isActive?: boolean } }>('/pos/promotions/:id', ({ params, body }) => {
    const found = shop.promotions[find(params.id)];
    if (found && typeof body?.isActive === 'boolean') found.isActive = body.isActive;
    changed();
    return found;
  });
  app.delete<{ Params: { id: string } }>('/pos/promotions/:id', ({ params }) => {
    shop.promotions.splice(find(params.id), 1);
    changed();
    return { success: true };
  });
}
