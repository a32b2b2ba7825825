import { amountOf } from '../../money.ts';
import { fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';

/** A product, or one variant of it, as it lies in the warehouse. */
export interface StockItem {
  productId: string;
  variantId: string | null;
  name: string;
  ean: string;
  /** With fractions for measured goods. */
  quantity: number;
  unit: string;
  /** So many or fewer are low; 0 is no limit. */
  reorderPoint: number;
  reservedQuantity: number;
  priceCents: number | null;
  basePriceCents: number | null;
}

/** How much of a product another branch has. */
export interface LocationStock {
  locationId: string;
  locationName: string;
  quantity: number;
}

const centsOf = (value: unknown): number | null => (typeof value === 'number' ? value : null);

/** The rows of an answer; without a product, nothing could be done with one. */
export const readStockItems = (answer: unknown): StockItem[] =>
  recordsOf(fieldsOf(answer).items)
    .filter(({ productId }) => filledText(productId))
    .map((item) => ({
      productId: textOf(item.productId),
      variantId: filledText(item.variantId),
      name: textOf(item.name),
      ean: textOf(item.ean),
      quantity: amountOf(item.quantity),
      unit: textOf(item.unit),
      reorderPoint: amountOf(item.reorderPoint),
      reservedQuantity: amountOf(item.reservedQuantity),
      priceCents: centsOf(item.priceCents),
      basePriceCents: centsOf(item.basePriceCents),
    }));

export const stockKey = ({ productId, variantId }: StockItem): string => `${productId} ${variantId ?? ''}`;

export const isLow = ({ quantity, reorderPoint }: StockItem): boolean => reorderPoint > 0 && quantity <= reorderPoint;

/** A list, or an object that holds it; empty entries count for nothing. */
export function readLocationStock(answer: unknown): LocationStock[] {
  const list = Array.isArray(answer) ? answer : fieldsOf(answer).locations;
  return recordsOf(Array.isArray(list) ? list.filter(Boolean) : []).map((location, at) => ({
    locationId: textOf(location.locationId) || String(at),
    locationName: textOf(location.locationName),
    quantity: amountOf(location.quantity),
  }));
}
