import { calculateItemPrice } from '../../cart/lines/linePrices.ts';
import { loadedLines, withPromotions } from '../../cart/loaded/ticketLines.ts';
import { promotionNameOr } from '../../cart/promotions/promotionTexts.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';

let findDeposit = async (_ticket: OrderRecord): Promise<number> => 0;

/** Sets who knows what is left of what the guests of a ticket have paid before. */
export function setDepositLookup(find: typeof findDeposit): void {
  findDeposit = find;
}

export const depositCentsOf = (ticket: OrderRecord): Promise<number> => findDeposit(ticket).catch(() => 0);

/** The promotion that holds for whoever pays the whole bill; each part costs what is on the ticket. */
function lostPromotion(ticket: OrderRecord, t: Translate): string | undefined {
  const cheaper = withPromotions(ticket, loadedLines(ticket)).find(
    (line, at) => calculateItemPrice(line) < lineGrossCents(ticket.items?.[at]),
  );
  const promotion = cheaper?.freeItemPromo ?? cheaper?.ticketPromo;
  return promotion && t('promotion_free_not_on_split', { name: promotionNameOr(promotion.promotionName, t) });
}

/** Names what guests lose by paying apart; nothing where the parts come to the same as the bill. */
export function wholeBillOnly(ticket: OrderRecord, depositCents: number, t: Translate): string | null {
  if (!ticket.ticketNumber) return null;
  const amounts = { reservations_deposit_label: depositCents, discount: wholeCents(ticket.discountCents) };
  const what = Object.entries(amounts).flatMap(([name, cents]) => (cents > 0 ? `${t(name)} ${formatChf(cents)}` : []));
  const lost = what.length && t('split_whole_bill_only', { what: what.join(', '), way: t('split_payment') });
  return [lost, lostPromotion(ticket, t)].filter(Boolean).join('\n') || null;
}
