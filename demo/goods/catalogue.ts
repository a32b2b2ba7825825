import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { translateNames } from './names.ts';
import { menuOnSale } from './onSale.ts';

export function serveCatalogue(app: FastifyInstance, shop: Shop): void {
  app.get('/pos/features', () => shop.features);
  app.get<{ Querystring: { lang?: string } }>('/pos/menu', ({ query }) => translateNames(menuOnSale(shop), query.lang));
  app.get('/pos/categories', () => shop.menu.map(({ id, name }) => ({ id, name })));
  app.get('/pos/tax-rates', () => shop.taxRates);
  app.get<{ Querystring: { lang?: string } }>('/pos/payment-types', ({ query }) =>
    translateNames(shop.paymentTypes, query.lang),
  );

  app.get<{ Params: { code: string } }>('/pos/products/by-ean/:code', ({ params: { code } }) => {
    for (const product of menuOnSale(shop).flatMap(({ products }) => products)) {
      if (product.ean === code || product.eans.includes(code)) return product;
      const variant = product.variants.find(({ ean }) => ean === code);
      if (variant) return { product, matchedVariantId: variant.id };
    }
    throw new Refusal(404, 'product_not_found');
  });
}
