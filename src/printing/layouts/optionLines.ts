import { formatFrancs } from '../../money.ts';
import { optionGroupNamesEnabledSync } from '../../shop/products/optionGroupNames.ts';
import { type LineWithOptions, optionGroupsForPrint } from '../../shop/products/optionGroups.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';

/** Prints what was chosen for a line, at the size that is set; `extrasLabel` names the add-ons. */
export function printOptionLines(
  builder: PrintoutBuilder,
  line: LineWithOptions,
  forKitchen: boolean,
  extrasLabel: string,
): void {
  const kitchen = forKitchen ? { kitchen: true } : {};
  const withNames = optionGroupNamesEnabledSync(forKitchen ? 'kitchen' : 'receipt');
  for (const { name, options } of optionGroupsForPrint(line, extrasLabel)) {
    if (!name) {
      for (const { raw } of options)
        builder.special({ k: 'note', text: raw, ...kitchen }, () => builder.line(`  ${raw}`));
      continue;
    }
    if (withNames) builder.special({ k: 'grp', text: name, ...kitchen }, () => builder.boldLine(`  ${name}`));
    const indent = withNames ? '    ' : '  ';
    for (const { text, priceCents } of options) {
      const price = priceCents && !forKitchen ? `+${formatFrancs(priceCents)}` : '';
      builder.special({ k: 'opt', text, price, ...kitchen, ...(withNames ? {} : { flat: true }) }, () =>
        price ? builder.columns(indent + text, price) : builder.line(indent + text),
      );
    }
  }
}
