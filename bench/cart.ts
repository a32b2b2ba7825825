/*
 * Times the cart store in this process, without a browser: re-pricing 100 lines, and adding and
 * removing a line in a cart of 200, against 50 promotions and a limit of one frame. Products and
 * promotions are generated from their index once, when the module loads. `fillCart` puts the
 * shared stores into a known state before each figure.
 */
import { useCartStore } from '../src/cart/cartStore.ts';
import { type Promotion, sanitizePromotion } from '../src/cart/promotions/promotion.ts';
import { usePromotionsStore } from '../src/cart/promotions/promotionsStore.ts';
import { now } from '../src/platform/clock.ts';
import type { MenuProduct } from '../src/shop/products/catalogue.ts';
import { type Figure, ONE_FRAME } from './figure.ts';

const PRODUCTS = 400;

/**
 * Prices run from 300 to 699 cents and the categories repeat after 12: product 13 costs 313 cents
 * and belongs to `category-1`.
 */
const products = Array.from(
  { length: PRODUCTS },
  (_, at): MenuProduct => ({
    id: `product-${at}`,
    name: `${at}`,
    categoryId: `category-${at % 12}`,
    basePriceCents: 300 + at,
  }),
);

/** All five kinds, in every scope, half of them only from a minimum order or in a window of the day. */
const promotions = Array.from({ length: 50 }, (_, at) =>
  sanitizePromotion({
    id: `promotion-${at}`,
    discountType: ['PERCENTAGE', 'FIXED_AMOUNT', 'SPECIAL_PRICE', 'BUNDLE_X_FOR_Y', 'FREE_ITEM'][at % 5],
    discountValue: 1 + (at % 9),
    specialPriceCents: 250 + at,
    bundleBuy: 3,
    bundlePay: 2,
    minOrderCents: at % 5 === 4 || at % 2 ? 3000 * at : 0,
    scope: at % 5 === 4 ? 'PRODUCT' : ['ALL', 'CATEGORY', 'PRODUCT'][at % 3],
    categoryIds: [`category-${at % 12}`],
    productIds: products.filter((_product, index) => index % 2 === at % 2).map(({ id }) => id),
    weekdays: [0, 1, 2, 3, 4, 5, 6],
    ...(at % 4 === 0 && { startTime: '00:00', endTime: '23:59' }),
  }),
) as Promotion[];

function fillCart(lines: number): void {
  usePromotionsStore.setState({ promotions, loaded: true, loadedAt: now() });
  const cart = useCartStore.getState();
  // The store outlives a figure, so the lines of the one before have to go first.
  cart.clearCart();
  // The products all differ, so 100 of them make 100 lines with two pieces each.
  for (const product of products.slice(0, lines)) cart.addItem(product, { quantity: 2, fromCatalogue: true });
}

export const repricing: Figure = {
  name: 'Re-pricing a cart of 100 lines against 50 promotions',
  prepare: () => fillCart(100),
  run: () => useCartStore.getState().recomputePromotions({ force: true }),
  limit: ONE_FRAME,
};

export const adding: Figure = {
  name: 'Adding a line to a cart of 200, with 50 promotions, and removing it',
  prepare: () => fillCart(200),
  run: () => {
    const cart = useCartStore.getState();
    // Product 300 is not among the first 200, so it gets a line of its own instead of raising a
    // quantity. That line stands at index 200, which is the one removed next, and the following
    // run finds 200 lines again.
    cart.addItem(products[300] as MenuProduct, { fromCatalogue: true });
    cart.removeItem(200);
  },
  limit: ONE_FRAME,
};
