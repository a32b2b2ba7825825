import { amountOf, roundChf5, wholeCents } from '../../money.ts';
import { storedLineGrossCents } from '../../service/orders/payable.ts';
import type { MenuProduct, ProductVariant } from '../../shop/products/catalogue.ts';
import { isOpenPriceProduct } from '../../shop/products/productEntry.ts';
import type { CartLine, ItemDiscount } from './cartLine.ts';

type PricedLine = Pick<CartLine, 'product' | 'variant' | 'addons' | 'selectedOptions' | 'measuredQty'>;
type DiscountedLine = PricedLine & Pick<CartLine, 'quantity' | 'itemDiscount' | 'freeItemPromo' | 'ticketPromo'>;

const between = (least: number, value: number, most: number): number => Math.min(Math.max(value, least), most);

/** The first of the variants with the lowest price: the only one that sells at the register's own price. */
function cheapestVariant(variants: ProductVariant[] | null | undefined): ProductVariant | undefined {
  let cheapest: ProductVariant | undefined;
  for (const variant of variants ?? [])
    if (!cheapest || amountOf(variant.priceCents) < amountOf(cheapest.priceCents)) cheapest = variant;
  return cheapest;
}

/** What the catalogue charges for one unit, without add-ons and options. */
export function measuredUnitPriceCents(product: MenuProduct, variant?: ProductVariant | null): number {
  const posPriceCents = amountOf(product.posPriceCents);
  if (posPriceCents && (!variant || variant.id === cheapestVariant(product.variants)?.id)) return posPriceCents;
  return amountOf(variant ? variant.priceCents : product.basePriceCents);
}

/** The typed unit price of an open-price product; nothing for any other. */
export const openPriceUnitCents = (product: MenuProduct, variant?: ProductVariant | null): number | undefined =>
  isOpenPriceProduct(product) ? measuredUnitPriceCents(product, variant) : undefined;

/** Whether the line is sold by a measured quantity, whatever its `quantity`. */
export const isMeasuredLine = ({ measuredQty }: Pick<CartLine, 'measuredQty'>): boolean => amountOf(measuredQty) > 0;

/** One unit, kilogram, metre or litre with its add-ons and options, before any discount. */
export function unitPriceCents({ product, variant, addons, selectedOptions }: PricedLine): number {
  let unitCents = measuredUnitPriceCents(product, variant);
  for (const addon of addons) unitCents += amountOf(addon.priceCents);
  for (const option of selectedOptions) unitCents += amountOf(option.priceCents);
  return unitCents;
}

/** One unit before any discount; of a measured line the whole measured quantity. */
export const unitBaseCents = (line: PricedLine): number =>
  isMeasuredLine(line)
    ? roundChf5(Math.round(unitPriceCents(line) * amountOf(line.measuredQty)))
    : unitPriceCents(line);

/** The line before any discount. */
export const calculateItemLineBaseCents = (line: PricedLine & Pick<CartLine, 'quantity'>): number =>
  isMeasuredLine(line) ? unitBaseCents(line) : unitBaseCents(line) * amountOf(line.quantity);

/** What an item discount takes off a line. */
export function itemDiscountOffCents(baseCents: number, discount: ItemDiscount | null | undefined): number {
  const value = amountOf(discount?.value);
  if (!discount || !(value > 0) || !(baseCents > 0)) return 0;
  const offCents =
    discount.type === 'PERCENTAGE' ? Math.round((baseCents * between(1, value, 100)) / 100) : Math.trunc(value);
  return between(0, discount.exact ? offCents : roundChf5(offCents), baseCents);
}

/** The item discount with which a line sells at an allowed unit price; nothing when that is no reduction. */
export function overrideDiscount(
  line: PricedLine & Pick<CartLine, 'quantity'>,
  overrideUnitCents: number,
): ItemDiscount | undefined {
  const allowedCents = isMeasuredLine(line)
    ? roundChf5(Math.round(overrideUnitCents * amountOf(line.measuredQty)))
    : overrideUnitCents * line.quantity;
  const value = calculateItemLineBaseCents(line) - allowedCents;
  return value > 0 ? { type: 'FIXED', value } : undefined;
}

/** What the free items or the ticket promotion of a line take off the rest that its item discount left. */
export function freeItemPromoOffCents(
  restCents: number,
  { freeItemPromo, ticketPromo }: Pick<CartLine, 'freeItemPromo' | 'ticketPromo'>,
): number {
  const share = freeItemPromo ?? ticketPromo;
  return share && restCents > 0 ? between(0, wholeCents(share.discountCents), restCents) : 0;
}

/** What the line costs. */
export function calculateItemPrice(line: DiscountedLine): number {
  const baseCents = calculateItemLineBaseCents(line);
  const restCents = baseCents - itemDiscountOffCents(baseCents, line.itemDiscount);
  return restCents - freeItemPromoOffCents(restCents, line);
}

/** The discount with which a line of a saved ticket costs what it was stored at; nothing when that is no reduction. */
export function storedLineDeduction(
  storedLine: unknown,
  unitCents: number,
  quantity: number,
): ItemDiscount | undefined {
  const storedCents = storedLineGrossCents(storedLine);
  const value = storedCents === null ? 0 : wholeCents(unitCents) * quantity - storedCents;
  return value > 0 ? { type: 'FIXED', value, exact: true } : undefined;
}

/** A fixed cart discount never takes off more than the goods. */
export const cappedDiscountCents = (discountCents: number, subtotalCents: number): number =>
  Math.min(Math.max(0, wholeCents(discountCents)), Math.max(0, wholeCents(subtotalCents)));

/** The surcharges written as "(+CHF 1.50)" in the options text of a booked line. */
export function selectionTextSurchargeCents(optionsText: unknown): number {
  if (typeof optionsText !== 'string') return 0;
  let sum = 0;
  for (const [, francs, rappen] of optionsText.matchAll(/\(\+CHF (\d+)\.(\d\d)\)/g))
    sum += Number(francs) * 100 + Number(rappen);
  return sum;
}
