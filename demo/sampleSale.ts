import { lineOf, priceLine, totalOrder } from './goods/prices.ts';
import type { SaleBody } from './sales/sales.ts';
import type { Shop } from './shop.ts';

/** A sale that adds up, paid in cash: the body of a booking. */
export function sampleSale(shop: Shop, goods: Record<string, number> = { espresso: 1 }, more: SaleBody = {}): SaleBody {
  const fulfillmentType = more.fulfillmentType ?? 'PICKUP';
  const items = Object.entries(goods).map(([productId, quantity]) => lineOf(shop, productId, quantity));
  const { discountCents = 0 } = more;
  const sums = totalOrder(shop, {
    items: items.map((line) => priceLine(shop, line, { fulfillmentType })),
    discountCents,
  });
  const cash = shop.paymentTypes.find(({ isCash }) => isCash);
  return {
    fulfillmentType,
    items,
    subtotalCents: sums.totalGrossCents,
    taxCents: sums.totalTaxCents,
    totalCents: sums.totalCents,
    discountCents,
    tipCents: 0,
    payments: [{ paymentTypeId: cash?.id, amountCents: sums.totalCents, tipCents: 0 }],
    ...more,
  };
}
