import { amountOf } from '../../money.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { isCatalogueProductId, type MenuProduct } from '../../shop/products/catalogue.ts';
import type { CartLine, ItemDiscount } from '../lines/cartLine.ts';
import { storedLineDeduction, unitBaseCents } from '../lines/linePrices.ts';
import {
  storedFreeItemPromoReference,
  ticketAllowsLinePromotions,
  ticketLineIsPlain,
} from './ticketPromotionGuards.ts';

/** What one unit cost; of a line that was stored without, worked out from what the line came to. */
function storedUnitCents(line: OrderLine): number {
  const unitCents = amountOf(line.unitBasePriceCents);
  if (unitCents) return unitCents;
  const grossCents = amountOf(line.lineGrossCents) || amountOf(line.lineSubtotalCents) + amountOf(line.lineTaxCents);
  return Math.round(grossCents / (amountOf(line.measuredQty) || amountOf(line.quantity) || 1));
}

/** The line's product as it was sold, since the catalogue may have moved on. */
const storedProduct = (line: OrderLine): MenuProduct => ({
  id: line.productId || `loaded-${line.id || 'item'}`,
  name: line.productName ?? '',
  basePriceCents: storedUnitCents(line),
  categoryId: line.categoryId ?? '',
  taxRate:
    line.taxRatePercent == null
      ? null
      : {
          id: '',
          locationId: '',
          name: line.taxRateName ?? '',
          rate: line.taxRatePercent,
          isDefault: false,
          isActive: true,
        },
  isDrink: false,
  ...(line.unit && { unit: line.unit }),
});

function storedDiscount({ itemDiscount }: OrderLine): ItemDiscount | undefined {
  const value = amountOf(itemDiscount?.value);
  return value > 0 ? { type: itemDiscount?.type === 'FIXED' ? 'FIXED' : 'PERCENTAGE', value } : undefined;
}

const aboveZero = (value: number | null | undefined): number | undefined =>
  amountOf(value) > 0 ? amountOf(value) : undefined;

function loadedLine(line: OrderLine): CartLine {
  return {
    product: storedProduct(line),
    addons: [],
    selectedOptions: [],
    quantity: line.quantity || 1,
    note: line.note || undefined,
    itemDiscount: storedDiscount(line),
    serialNumber: line.serialNumber || undefined,
    measuredQty: aboveZero(line.measuredQty),
    course: line.course || undefined,
    overrideUnitCents: aboveZero(line.overrideUnitCents),
    promotionId: line.promotionId || undefined,
    promotionName: line.promotionName || undefined,
    loadedVariantId: line.variantId || undefined,
    optionsText: line.optionsText || undefined,
  };
}

/** A line of a saved ticket: it keeps the price at which it was stored, as far as a discount can say that exactly. */
function ticketLine(stored: OrderLine): CartLine {
  const line: CartLine = { ...loadedLine(stored), ticketLine: true };
  if (line.itemDiscount) return line;
  const withoutPromotion = { ...line, promotionId: undefined, promotionName: undefined };
  // What was free is given anew by the promotion, not kept as a deduction.
  if (storedFreeItemPromoReference(stored)) return withoutPromotion;
  const deduction = storedLineDeduction(stored, unitBaseCents(line), line.quantity);
  if (!deduction) return line;
  return {
    ...withoutPromotion,
    itemDiscount: deduction,
    storedDeduction: true,
    storedDeductionName: line.promotionName,
  };
}

/** Whether a promotion that runs now may reduce a line of a ticket. */
const takesTicketPromotion = (line: CartLine, stored: OrderLine): boolean =>
  isCatalogueProductId(line.product.id) && ticketLineIsPlain(stored, unitBaseCents(line), line.quantity);

/** The lines of a stored order as lines of the cart. */
export function loadedLines(order: OrderRecord): CartLine[] {
  const items = order.items ?? [];
  if (!order.ticketNumber) return items.map(loadedLine);
  const allowsPromotions = ticketAllowsLinePromotions(order);
  return items.map((stored) => {
    const line = ticketLine(stored);
    return allowsPromotions && takesTicketPromotion(line, stored) ? { ...line, ticketPromoEligible: true } : line;
  });
}
