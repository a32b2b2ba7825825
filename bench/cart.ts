import { useCartStore } from '../src/cart/cartStore.ts';
import { add, cart, offer, product, promotion } from '../src/cart/store/testCart.ts';

const frame = { name: 'one frame', milliseconds: 16.7 };

const goods = Array.from({ length: 201 }, (_, at) =>
  product(`product-${at}`, 100 + 5 * at, {
    categoryId: `category-${at % 10}`,
    variants: ['Klein', 'Gross'].map((name) => ({ id: name, name, priceCents: 100 + 5 * at })),
  }),
);
const promotions = Array.from({ length: 50 }, (_, at) =>
  promotion({
    id: `promotion-${at}`,
    discountValue: 1 + at,
    ...(at % 2
      ? { scope: 'PRODUCT', productIds: [`product-${at}`, `product-${at + 100}`] }
      : { scope: 'CATEGORY', categoryIds: [`category-${at % 10}`], minOrderCents: 1000 * at }),
  }),
);

/** A cart with this many different lines while 50 promotions run. */
function fill(lines: number): void {
  useCartStore.setState({ items: [] });
  offer(...promotions);
  for (const each of goods.slice(0, lines)) add(each);
}

export const repricing = {
  name: 'Pricing a cart of 100 lines against 50 promotions',
  prepare: () => fill(100),
  run: () => void cart().recomputePromotions(),
  limit: frame,
};

export const addedLine = {
  name: 'Adding a line to a cart of 200',
  prepare: () => fill(200),
  /** Adds the same product again and again, so that the cart stays as long as it is. */
  run: () => add(goods[200] as (typeof goods)[number]),
  limit: frame,
};
