// What was bought on a receipt that a customer brings along.
import type { FastifyInstance } from 'fastify';
import { findProduct } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

const TWO_YEARS = 2 * 365 * 86_400_000;

export function serveReceiptLookup(app: FastifyInstance, shop: Shop): void {
  app.get<{ Params: { number: string } }>('/pos/orders/by-number/:number', ({ params: { number } }) => {
    // Any of the three numbers will do, and so will the digits of the order number alone: an order
    // "A-1042" is also found by "1042".
    const order = shop.orders.find(({ orderNumber, ticketNumber, referenceNumber }) =>
      [orderNumber, ticketNumber, referenceNumber, orderNumber.replace(/\D/g, '')].includes(number),
    );
    if (!order) throw new Refusal(404, 'order_not_found');
    // Each line keeps its own name and quantity; the product adds only the ean and the warranty.
    const goods = order.items.map((line) => ({ ...line, product: findProduct(shop, line.productId) }));
    // Two times 365 days, leap days not counted. One product with a warranty is enough to make
    // warrantyActive true for the whole receipt.
    const isRecent = shop.now() - Date.parse(order.createdAt) < TWO_YEARS;
    return {
      id: order.id,
      createdAt: order.createdAt,
      warrantyActive: isRecent && goods.some(({ product }) => product?.warranty),
      items: goods.map(({ productId, productName, quantity, serialNumber, product }) => ({
        productId,
        productName,
        quantity,
        serialNumber: serialNumber ?? null,
        ean: product?.ean ?? null,
      })),
    };
  });
}
