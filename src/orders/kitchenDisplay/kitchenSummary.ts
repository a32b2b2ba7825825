import { amountOf } from '../../money.ts';
import { fieldsOf, recordsOf, textOf } from '../../platform/outsideData.ts';

/** All open dishes, whatever order they belong to. */
export interface KitchenSummary {
  orderCount: number;
  totalQuantity: number;
  /** Of later courses, which nobody has called for yet. */
  heldQuantity: number;
  rows: KitchenDish[];
}

export interface KitchenDish {
  productName: string;
  variant: string;
  total: number;
  /** What some guests want otherwise. */
  details: { quantity: number; text: string }[];
}

export function readKitchenSummary(answer: unknown): KitchenSummary {
  const { orderCount, totalQuantity, heldQuantity, rows } = fieldsOf(answer);
  return {
    orderCount: amountOf(orderCount),
    totalQuantity: amountOf(totalQuantity),
    heldQuantity: amountOf(heldQuantity),
    rows: recordsOf(rows).map(({ productName, variant, total, details }) => ({
      productName: textOf(productName),
      variant: textOf(variant),
      total: amountOf(total),
      details: recordsOf(details).map(({ quantity, text }) => ({ quantity: amountOf(quantity), text: textOf(text) })),
    })),
  };
}
