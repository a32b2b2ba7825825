/*
 * Answers what lies in stock, how it is spread over the branches and what moved it, reading
 * `shop.stock` and `shop.stockMovements` without changing them. Without a warehouse, the stock and
 * movement lists come back empty and lack the `warehouse` key. That key is also what the supplier
 * returns test before they accept anything.
 */
import type { FastifyInstance } from 'fastify';
import { calendarDay } from '../day/registerDay.ts';
import { sum } from '../goods/prices.ts';
import type { Product } from '../goods/product.ts';
import { branches } from '../location.ts';
import type { Shop } from '../shop.ts';
import { findStock, rounded, type StockItem, stockName } from './stock.ts';

/** A location may keep no stock; what it sells is then counted nowhere that a register could see. */
export const warehouseOf = ({ features }: Shop): object =>
  features.wmsTier === 'none' ? {} : { warehouse: { id: 'lager', name: 'Lager' } };

/**
 * A variant's own EAN and price go before the product's. If the product is unknown, its id serves
 * as the name and the prices stay undefined. `elsewhere` is left out, as only the cross-location
 * path tells it.
 */
function listed(item: StockItem, product: Product | undefined) {
  const { elsewhere: _, ...stored } = item;
  const variant = product?.variants.find(({ id }) => id === item.variantId);
  return {
    ...stored,
    name: stockName(item, product),
    ean: variant?.ean ?? product?.ean,
    priceCents: variant?.priceCents ?? product?.posPriceCents ?? undefined,
    basePriceCents: product?.basePriceCents,
  };
}

interface StockQuery {
  ean?: string;
  search?: string;
  lowStockOnly?: string;
}
interface MovementQuery {
  from?: string;
  to?: string;
  limit?: string;
  reason?: string;
  productId?: string;
}

export function serveStockList(app: FastifyInstance, shop: Shop): void {
  const hasWarehouse = () => 'warehouse' in warehouseOf(shop);

  app.get<{ Querystring: StockQuery }>('/pos/wms/stock', ({ query: { ean, search = '', lowStockOnly } }) => {
    // An empty search gives one empty word, which every text includes, so nothing is filtered out.
    // Several words must all occur, in whatever order.
    const words = search.toLowerCase().split(/\s+/);
    const products = new Map(
      [...shop.menu, ...shop.otherMenu].flatMap((category) => category.products).map((each) => [each.id, each]),
    );
    // Low means at or below the reorder point, so 1 piece with a point of 1 is listed; a point of
    // 0 never is.
    const items = shop.stock
      .map((item) => listed(item, products.get(item.productId)))
      .filter((item) => !ean || item.ean === ean)
      .filter((item) => words.every((word) => `${item.name} ${item.ean}`.toLowerCase().includes(word)))
      .filter(({ quantity, reorderPoint }) => !lowStockOnly || (reorderPoint > 0 && quantity <= reorderPoint));
    return { ...warehouseOf(shop), items: hasWarehouse() ? items : [] };
  });

  app.get<{ Querystring: { productId?: string } }>('/pos/wms/stock/cross-location', ({ query: { productId } }) => {
    const items = shop.stock.filter((item) => item.productId === productId);
    // The order has to match `branches`: first this location, then the other one, since `at` picks
    // the list.
    const quantities = [items.map(({ quantity }) => quantity), items.map(({ elsewhere }) => elsewhere)];
    // Tells an unknown product, answered with an empty list, from one whose quantities are 0.
    return findStock(shop, { productId })
      ? branches.map(({ id, name }, at) => ({
          locationId: id,
          locationName: name,
          quantity: rounded(sum(quantities[at] ?? [])),
        }))
      : [];
  });

  app.get<{ Querystring: MovementQuery }>('/pos/wms/movements', ({ query }) => {
    // The bounds are compared as text and both days are included; '' sorts before every day and
    // '9999' behind those of this era.
    const { from = '', to = '9999', limit = '200', reason, productId } = query;
    const found = shop.stockMovements.filter((movement) => {
      const day = calendarDay(movement.createdAt);
      const isMeant = (!reason || movement.reason === reason) && (!productId || movement.productId === productId);
      return isMeant && from <= day && day <= to;
    });
    const changes = found.map(({ quantityDelta }) => quantityDelta);
    // Counted over everything found, before `limit` cuts the list. `outQty` stays negative, so
    // `netQty` is the sum of the two.
    const totals = {
      inQty: rounded(sum(changes.filter((change) => change > 0))),
      outQty: rounded(sum(changes.filter((change) => change < 0))),
      netQty: rounded(sum(changes)),
      count: found.length,
    };
    // Needed because movements can be pushed out of order; ISO times sort correctly as text.
    const newestFirst = found.toSorted((one, other) => other.createdAt.localeCompare(one.createdAt));
    return hasWarehouse()
      ? { ...warehouseOf(shop), movements: newestFirst.slice(0, Number(limit)), totals }
      : { movements: [] };
  });
}
