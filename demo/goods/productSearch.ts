import type { FastifyInstance } from 'fastify';
import type { Shop } from '../shop.ts';
import { rounded } from '../stock/stock.ts';
import { sum } from './prices.ts';
import type { Product } from './product.ts';

const codesOf = ({ ean, eans, variants }: Product) => [ean, ...eans, ...variants.map((variant) => variant.ean)];

/** Products by a part of their name or by their code, with what is there of each and promised to nobody. */
export function serveProductSearch(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { q?: string } }>('/pos/products/search', ({ query }) => {
    const wanted = query.q?.trim().toLowerCase() ?? '';
    return shop.menu
      .flatMap(({ products }) => products)
      .filter((product) => product.name.toLowerCase().includes(wanted) || codesOf(product).includes(wanted))
      .slice(0, 20)
      .map(({ id, name, posPriceCents, basePriceCents }) => {
        const free = shop.stock
          .filter(({ productId }) => productId === id)
          .map(({ quantity, reservedQuantity }) => quantity - reservedQuantity);
        return { id, name, posPriceCents, basePriceCents, ...(free.length && { stock: rounded(sum(free)) }) };
      });
  });
}
