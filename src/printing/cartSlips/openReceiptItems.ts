import type { CartLine } from '../../cart/lines/cartLine.ts';
import { calculateItemLineBaseCents, calculateItemPrice } from '../../cart/lines/linePrices.ts';
import { freeItemPromoReceiptText } from '../../cart/promotions/freeItemTexts.ts';
import { promotionNameOr } from '../../cart/promotions/promotionTexts.ts';
import type { CartState } from '../../cart/store/cartState.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { underHeadings } from '../layouts/courses.ts';
import { printOptionLines } from '../layouts/optionLines.ts';
import type { PrintoutBuilder } from '../layouts/printoutBuilder.ts';
import { printText } from '../printText.ts';
import { cartLineName } from './cartLineName.ts';

/** Why a line costs less; null when it does not. */
function reductionText(line: CartLine, priceCents: number, t: Translate): string | null {
  const { itemDiscount, ticketPromo } = line;
  const offCents = calculateItemLineBaseCents(line) - priceCents;
  if (offCents <= 0) return null;
  if (itemDiscount)
    return `${t('receipt_item_discount')} (-${itemDiscount.type === 'PERCENTAGE' ? `${itemDiscount.value}%` : formatChf(offCents)})`;
  return ticketPromo ? `${promotionNameOr(ticketPromo.promotionName, t)} (-${formatChf(offCents)})` : null;
}

export function printCartItem(paper: PrintoutBuilder, line: CartLine, priceCents: number, t: Translate): void {
  const name = cartLineName(line);
  const price = formatChf(priceCents);
  paper.doubleHeight(true);
  paper.special({ k: 'item', name, price }, () => paper.columns(name, price));
  printOptionLines(paper, line, false, printText('receipt_option_extras') || 'Extras');
  const freeItems = freeItemPromoReceiptText(line, t);
  const reduction = reductionText(line, priceCents, t);
  if (reduction && (line.itemDiscount || !freeItems)) paper.note(reduction);
  if (freeItems) paper.note(freeItems);
  if (line.note) paper.note(`> ${line.note}`);
  paper.doubleHeight(false);
}

/** The lines of the cart, course by course; those without one come last. */
export function printCartItems(paper: PrintoutBuilder, { items, loadedSettle }: CartState, t: Translate): void {
  // A loaded order costs what the service stored.
  const priceOf = (line: CartLine) => loadedSettle?.lineGrossCents[items.indexOf(line)] ?? calculateItemPrice(line);
  for (const [heading, lines] of underHeadings(items, t)) {
    if (heading) paper.feed().align('center').boldLine(heading).align('left');
    for (const line of lines) printCartItem(paper, line, priceOf(line), t);
  }
}
