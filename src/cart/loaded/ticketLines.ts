import { amountOf } from '../../money.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { storedLineGrossCents } from '../../service/orders/payable.ts';
import { withoutPriceNotes } from '../../service/orders/priceNotes.ts';
import { isCatalogueProductId, type MenuProduct } from '../../shop/products/catalogue.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { productsById } from '../../shop/products/productsById.ts';
import type { CartLine, ItemDiscount } from '../lines/cartLine.ts';
import {
  calculateItemLineBaseCents,
  calculateItemPrice,
  measuredUnitPriceCents,
  selectionTextSurchargeCents,
  storedLineDeduction,
  unitBaseCents,
} from '../lines/linePrices.ts';
import { applyCartPromotions } from '../lines/promotedLines.ts';
import { promotionEnvironment } from '../store/cartPromotions.ts';
import { type FulfillmentType, freshCart } from '../store/cartState.ts';
import { storedTicketDiscountCents, ticketDiscountOf } from './ticketDiscount.ts';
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

const productInMenu = ({ productId }: OrderLine): MenuProduct | undefined =>
  productsById(useMenuStore.getState().categories).get(productId ?? '');

/** What one piece of used goods cost the shop; where the menu no longer says, as the rounded tax on its margin tells. */
function purchaseCents(line: OrderLine): number {
  const product = productInMenu(line);
  if (product?.purchaseCostCents != null) return product.purchaseCostCents;
  const rate = amountOf(line.taxRatePercent);
  const marginCents = rate && (amountOf(line.lineTaxCents) * (100 + rate)) / rate;
  return Math.round((lineGrossCents(line) - marginCents) / (line.quantity || 1));
}

/**
 * By what the line is taxed. It was stored with the rate of where it was to be eaten; the menu has its own, which counts again
 * when guests take along what they have ordered at a table.
 */
function taxOf(line: OrderLine): Pick<MenuProduct, 'taxRate' | 'isAlcoholic'> {
  const { taxRate, isAlcoholic } = productInMenu(line) ?? {};
  if (taxRate) return { taxRate, isAlcoholic };
  const { taxRatePercent: rate, taxRateName: name } = line;
  if (rate == null) return { taxRate: null };
  return { taxRate: { id: '', locationId: '', name: name ?? '', rate, isDefault: false, isActive: true } };
}

/** The line's product as it was sold, since the catalogue may have moved on. */
const storedProduct = (line: OrderLine): MenuProduct => ({
  id: line.productId || `loaded-${line.id || 'item'}`,
  name: line.productName ?? '',
  basePriceCents: storedUnitCents(line),
  categoryId: line.categoryId ?? '',
  ...taxOf(line),
  isDrink: false,
  ...(line.marginSchemeApplied && { marginScheme: true, purchaseCostCents: purchaseCents(line) }),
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

/** The line at a unit price that reaches what it was stored at, where its own falls short of that. */
function withStoredPriceReached(line: CartLine, storedCents: number): CartLine {
  if (calculateItemLineBaseCents(line) >= storedCents) return line;
  // Up to 4 Rappen more, since what is weighed is brought to 5.
  const basePriceCents = line.measuredQty
    ? Math.ceil((storedCents + 4) / line.measuredQty)
    : Math.ceil(storedCents / line.quantity);
  return { ...line, product: { ...line.product, basePriceCents } };
}

/**
 * A line of a saved ticket costs what it was stored at, whatever its unit price and discount come to. What was free is given
 * anew by the promotion, where that `givesAnew`.
 */
function ticketLine(stored: OrderLine, givesAnew: boolean): CartLine {
  const loaded = loadedLine(stored);
  const line: CartLine = { ...loaded, orderedPieces: loaded.quantity };
  const withoutPromotion = { promotionId: undefined, promotionName: undefined };
  // A booking writes anew what it says about the price.
  const withoutNotes = { optionsText: withoutPriceNotes(line.optionsText) || undefined };
  if (givesAnew) return { ...line, ...withoutPromotion, ...withoutNotes };

  const storedCents = storedLineGrossCents(stored);
  if (storedCents === null || calculateItemPrice(line) === storedCents) return { ...line, ...withoutNotes };
  const priced = withStoredPriceReached(
    { ...line, itemDiscount: undefined, overrideUnitCents: undefined },
    storedCents,
  );
  const itemDiscount = storedLineDeduction(stored, unitBaseCents(priced), line.quantity);
  if (!itemDiscount) return { ...priced, ...withoutNotes };
  return {
    ...priced,
    ...withoutPromotion,
    itemDiscount,
    storedDeduction: true,
    storedDeductionName: line.promotionName,
  };
}

/** Whether it was sold for less than the menu asks, as a business customer's prices are: no promotion goes with these. */
function isBelowMenuPrice(line: CartLine, stored: OrderLine): boolean {
  const product = productInMenu(stored);
  const variant = product?.variants?.find(({ id }) => id === stored.variantId);
  if (!product || (stored.variantId && !variant)) return false;
  const unitCents = unitBaseCents(line) - selectionTextSurchargeCents(stored.optionsText);
  return unitCents < measuredUnitPriceCents(product, variant);
}

/** Whether a promotion that runs now may reduce a line of a ticket. */
const takesTicketPromotion = (line: CartLine, stored: OrderLine): boolean =>
  isCatalogueProductId(line.product.id) &&
  ticketLineIsPlain(stored, unitBaseCents(line), line.quantity) &&
  !isBelowMenuPrice(line, stored);

/** The lines of a ticket with what promotions take off for whoever pays all of it now. */
export function withPromotions(ticket: OrderRecord, items: CartLine[]): CartLine[] {
  const discount = ticketDiscountOf(storedTicketDiscountCents(ticket));
  const fulfillmentType = (ticket.fulfillmentType as FulfillmentType) || freshCart.fulfillmentType;
  const { list, ctx } = promotionEnvironment({ ...freshCart, items, discount, fulfillmentType });
  return applyCartPromotions(items, list, ctx).items;
}

/**
 * Which lines of a ticket a promotion gives free as they were stored. It may not any more: guests have paid their parts since, or
 * its time is over. What was promised stays free then.
 */
function givenAnew(ticket: OrderRecord): boolean[] {
  const stored = ticket.items ?? [];
  const isFree = stored.map(storedFreeItemPromoReference);
  if (!isFree.includes(true)) return isFree;
  const items = stored.map((line, at) => ticketLine(line, isFree[at] === true));
  return withPromotions(ticket, items).map(
    (line, at) => isFree[at] === true && calculateItemPrice(line) <= lineGrossCents(stored[at]),
  );
}

/** The lines of a stored order as lines of the cart. */
export function loadedLines(order: OrderRecord): CartLine[] {
  const items = order.items ?? [];
  if (!order.ticketNumber) return items.map(loadedLine);
  const allowsPromotions = ticketAllowsLinePromotions(order);
  const givesAnew = givenAnew(order);
  return items.map((stored, at) => {
    const line = ticketLine(stored, givesAnew[at] === true);
    return allowsPromotions && takesTicketPromotion(line, stored) ? { ...line, ticketPromoEligible: true } : line;
  });
}
