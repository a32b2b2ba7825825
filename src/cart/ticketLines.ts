import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import type { CartLine, ItemDiscount } from './cartLine.ts';
import type { MenuProduct } from './catalogue.ts';
import { storedLineDeduction, unitBaseCents } from './linePrices.ts';
import { amountOf } from './money.ts';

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
  const deduction = line.itemDiscount ? undefined : storedLineDeduction(stored, unitBaseCents(line), line.quantity);
  if (!deduction) return line;
  return {
    ...line,
    itemDiscount: deduction,
    storedDeduction: true,
    storedDeductionName: line.promotionName,
    promotionId: undefined,
    promotionName: undefined,
  };
}

/** The lines of a stored order as lines of the cart. */
export const loadedLines = (order: OrderRecord): CartLine[] =>
  (order.items ?? []).map(order.ticketNumber ? ticketLine : loadedLine);
