import type { CartLine } from '../../cart/lines/cartLine.ts';
import {
  calculateItemLineBaseCents,
  calculateItemPrice,
  itemDiscountOffCents,
  unitPriceCents,
} from '../../cart/lines/linePrices.ts';
import { freeItemPromoOrderFields } from '../../cart/store/cartPromotions.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { amountOf, formatChf, formatFrancs } from '../../money.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { freeItemTaxFields } from '../../shop/taxRates.ts';

const surcharge = (cents: number): string => ` (+${formatChf(cents)})`;

/** "gross, Käse (+CHF 1.50), +Speck (+CHF 2.00)"; receipts and kitchen bons take this text apart again. */
function chosenText({ variant, selectedOptions, addons, optionsText }: CartLine): string {
  const parts = [
    ...(variant ? [variant.name] : []),
    ...selectedOptions.map(({ optionName, priceCents }) => optionName + (priceCents > 0 ? surcharge(priceCents) : '')),
    ...addons.map(({ name, priceCents }) => `+${name}${surcharge(amountOf(priceCents))}`),
  ];
  return parts.join(', ') || (optionsText ?? '');
}

/** "Rabatt -10%" or "Rabatt -CHF 2.50", unless a stored ticket line already has it in its price. */
function discountText(line: CartLine, t: Translate): string {
  const { itemDiscount, storedDeduction } = line;
  if (!itemDiscount || storedDeduction) return '';
  const offCents = itemDiscountOffCents(calculateItemLineBaseCents(line), itemDiscount);
  if (offCents <= 0) return '';
  const off = itemDiscount.type === 'PERCENTAGE' ? `${itemDiscount.value}%` : `CHF ${formatFrancs(offCents)}`;
  return `${t('receipt_item_discount')} -${off}`;
}

function orderLineOf(line: CartLine, t: Translate): OrderLine {
  const { product, variant, promotionId } = line;
  const unitCents = unitPriceCents(line);
  const measuredQty = amountOf(line.measuredQty) > 0 ? line.measuredQty : undefined;
  const chosen = chosenText(line) || null;
  return {
    productId: product.id.startsWith('loaded-') ? null : product.id,
    variantId: variant?.id ?? line.loadedVariantId,
    categoryId: product.categoryId,
    productName: product.name,
    quantity: line.quantity,
    unitBasePriceCents: unitCents,
    lineSubtotalCents: calculateItemPrice(line),
    note: line.note || null,
    optionsText: [chosen, discountText(line, t)].filter(Boolean).join(', ') || null,
    course: line.course || null,
    serialNumber: line.serialNumber || undefined,
    measuredQty,
    unit: measuredQty ? (product.unit ?? undefined) : undefined,
    promotionId,
    promotionName: promotionId ? line.promotionName : undefined,
    isGiftCardSale: product.id.startsWith('giftcard-') || undefined,
    ...freeItemTaxFields(line),
    ...freeItemPromoOrderFields(line, unitCents, chosen, t),
  };
}

/** The lines of the cart as a booking sends them. A field without value is left out, unless the service wants a null. */
export const orderLinesOf = (lines: readonly CartLine[], t: Translate): OrderLine[] =>
  lines.map((line) => orderLineOf(line, t));
