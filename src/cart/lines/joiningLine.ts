import { courseJoinsLine, sameOpenPriceNote } from '../../shop/products/productEntry.ts';
import type { CartLine } from './cartLine.ts';
import { isMeasuredLine, unitBaseCents } from './linePrices.ts';
import { isPromoCandidate } from './promotedLines.ts';

const sorted = (texts: string[]): string => JSON.stringify(texts.sort());
const addonsOf = ({ addons }: CartLine): string => sorted(addons.map(({ id }) => id));
const optionsOf = ({ selectedOptions }: CartLine): string =>
  sorted(selectedOptions.map(({ groupName, optionName }) => `${groupName}:${optionName}`));

const isSameChoice = (line: CartLine, added: CartLine): boolean =>
  line.product.id === added.product.id &&
  line.variant?.id === added.variant?.id &&
  line.openPriceCents === added.openPriceCents &&
  addonsOf(line) === addonsOf(added) &&
  optionsOf(line) === optionsOf(added);

const notesJoin = (line: CartLine, added: CartLine): boolean =>
  added.openPriceCents ? sameOpenPriceNote(line.note, added.note) : !line.note && !added.note;

/**
 * The position of the line that takes the quantity of a new, priced one, or -1 when it stays a line of its own.
 * `joinsPlainLine` tells whether its units may join a line that takes no promotion; it is asked only when it matters.
 */
export function joiningLineIndex(lines: readonly CartLine[], added: CartLine, joinsPlainLine: () => boolean): number {
  if (added.serialNumber || isMeasuredLine(added)) return -1;
  let joinsPlain: boolean | undefined;
  const joinsAtSamePrice = (line: CartLine): boolean => {
    if (line.optionsText?.trim() || unitBaseCents(line) !== unitBaseCents(added)) return false;
    joinsPlain ??= joinsPlainLine();
    return joinsPlain;
  };
  const pricesJoin = (line: CartLine): boolean => {
    if (line.customerPrice) return !!added.catalogLine && !line.itemDiscount && joinsAtSamePrice(line);
    if (line.promoEligible) return !!added.catalogLine && isPromoCandidate(line);
    return !line.itemDiscount && !line.promotionId && (!added.catalogLine || joinsAtSamePrice(line));
  };
  return lines.findIndex(
    (line) =>
      isSameChoice(line, added) &&
      notesJoin(line, added) &&
      !line.serialNumber &&
      !line.splitPart &&
      !isMeasuredLine(line) &&
      courseJoinsLine(line.course, added.course) &&
      pricesJoin(line),
  );
}
