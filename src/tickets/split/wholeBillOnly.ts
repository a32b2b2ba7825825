import { calculateItemPrice } from '../../cart/lines/linePrices.ts';
import { loadedLines, withPromotions } from '../../cart/loaded/ticketLines.ts';
import { promotionNameOr } from '../../cart/promotions/promotionTexts.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';

/**
 * Names the promotion that guests lose by paying apart: it holds for whoever pays the whole bill, and each part costs what
 * is on the ticket. Null where the parts come to the same.
 */
export function wholeBillOnly(ticket: OrderRecord, t: Translate): string | null {
  if (!ticket.ticketNumber) return null;
  const cheaper = withPromotions(ticket, loadedLines(ticket)).find(
    (line, at) => calculateItemPrice(line) < lineGrossCents(ticket.items?.[at]),
  );
  const promotion = cheaper?.freeItemPromo ?? cheaper?.ticketPromo;
  return promotion ? t('promotion_free_not_on_split', { name: promotionNameOr(promotion.promotionName, t) }) : null;
}
