import { amountOf, formatChf } from '../../money.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { freeItemTaxFields } from '../../shop/taxRates.ts';
import type { CartLine } from './cartLine.ts';
import { isMeasuredLine, unitPriceCents } from './linePrices.ts';

/*
 * What the service is told of a line, whether it is booked or parked.
 */

const surcharge = (cents: number): string => ` (+${formatChf(cents)})`;

/** "gross, Käse (+CHF 1.50), +Speck (+CHF 2.00)"; receipts and kitchen bons take this text apart again. */
export function chosenText({ variant, selectedOptions, addons, optionsText }: CartLine): string {
  const parts = [
    ...(variant ? [variant.name] : []),
    ...selectedOptions.map(({ optionName, priceCents }) => optionName + (priceCents > 0 ? surcharge(priceCents) : '')),
    ...addons.map(({ name, priceCents }) => `+${name}${surcharge(amountOf(priceCents))}`),
  ];
  return parts.join(', ') || (optionsText ?? '');
}

/** All but the product's id, what the line comes to, and why. A field without value is left out, or null if wanted so. */
export function sentLineOf(line: CartLine): OrderLine {
  const { product, variant } = line;
  const measuredQty = isMeasuredLine(line) ? line.measuredQty : undefined;
  return {
    variantId: variant?.id ?? line.loadedVariantId,
    categoryId: product.categoryId,
    productName: product.name,
    quantity: line.quantity,
    unitBasePriceCents: unitPriceCents(line),
    note: line.note || null,
    course: line.course || null,
    serialNumber: line.serialNumber || undefined,
    measuredQty,
    unit: measuredQty ? (product.unit ?? undefined) : undefined,
    ...freeItemTaxFields(line),
  };
}
