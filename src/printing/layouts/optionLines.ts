import { formatChf, formatFrancs } from '../../money.ts';
import { discountInBrackets, withoutPriceNotes } from '../../service/orders/priceNotes.ts';
import { optionGroupNamesEnabledSync } from '../../shop/products/optionGroupNames.ts';
import {
  type LineWithOptions,
  openPriceCentsOf,
  optionGroupsForPrint,
  withoutSurcharge,
} from '../../shop/products/optionGroups.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';

/**
 * Prints what was chosen for a line, at the size that is set; `extrasLabel` names the add-ons. Amounts stand in brackets:
 * the price above has them already. The kitchen reads none but an open price, which tells how much is to be made.
 */
export function printOptionLines(
  builder: PrintoutBuilder,
  line: LineWithOptions,
  forKitchen: boolean,
  extrasLabel: string,
): void {
  const kitchen = forKitchen ? { kitchen: true as const } : {};
  const openPriceCents = forKitchen ? openPriceCentsOf(line) : null;
  if (openPriceCents) builder.note(formatChf(openPriceCents), { kitchen: true });

  const withNames = optionGroupNamesEnabledSync(forKitchen ? 'kitchen' : 'receipt');
  const shown = forKitchen ? { ...line, optionsText: withoutPriceNotes(line.optionsText) } : line;
  for (const { name, options } of optionGroupsForPrint(shown, extrasLabel)) {
    if (!name) {
      for (const { raw } of options)
        builder.note(forKitchen ? withoutSurcharge(raw) : discountInBrackets(raw), kitchen);
      continue;
    }
    if (withNames) builder.special({ k: 'grp', text: name, ...kitchen }, () => builder.boldLine(`  ${name}`));
    const indent = withNames ? '    ' : '  ';
    for (const { text, priceCents } of options) {
      const price = priceCents && !forKitchen ? `(+${formatFrancs(priceCents)})` : '';
      builder.special({ k: 'opt', text, price, ...kitchen, ...(withNames ? {} : { flat: true }) }, () =>
        price ? builder.columns(indent + text, price) : builder.line(indent + text),
      );
    }
  }
}
