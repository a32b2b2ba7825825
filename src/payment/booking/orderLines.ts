import type { CartLine } from '../../cart/lines/cartLine.ts';
import {
  calculateItemLineBaseCents,
  calculateItemPrice,
  itemDiscountOffCents,
  unitPriceCents,
} from '../../cart/lines/linePrices.ts';
import { chosenText, sentLineOf } from '../../cart/lines/sentLine.ts';
import { freeItemPromoOrderFields } from '../../cart/store/cartPromotions.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';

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
  const { product, promotionId } = line;
  const chosen = chosenText(line) || null;
  return {
    ...sentLineOf(line),
    productId: product.id.startsWith('loaded-') ? null : product.id,
    lineSubtotalCents: calculateItemPrice(line),
    optionsText: [chosen, discountText(line, t)].filter(Boolean).join(', ') || null,
    promotionId,
    promotionName: promotionId ? line.promotionName : undefined,
    isGiftCardSale: product.id.startsWith('giftcard-') || undefined,
    ...freeItemPromoOrderFields(line, unitPriceCents(line), chosen, t),
  };
}

/** The lines of the cart as a booking sends them. A field without value is left out, unless the service wants a null. */
export const orderLinesOf = (lines: readonly CartLine[], t: Translate): OrderLine[] =>
  lines.map((line) => orderLineOf(line, t));
