import type { MenuProduct } from '../../cart/catalogue.ts';
import { amountOf, formatChf } from '../../cart/money.ts';
import { isOpenPriceProduct } from '../../cart/productEntry.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { declarationFor } from '../../printing/products/declarations.ts';

/** The catalogue's price, whoever buys and whatever promotion runs. */
export function tilePrice(product: MenuProduct, t: Translate): string {
  const { posPriceCents, variants, basePriceCents } = product;
  if (isOpenPriceProduct(product)) return t('open_price_tile');
  if (posPriceCents) return formatChf(posPriceCents);
  if (variants?.length) return `ab ${formatChf(Math.min(...variants.map(({ priceCents }) => amountOf(priceCents))))}`;
  return formatChf(amountOf(basePriceCents));
}

/** Whether there is something to tell about allergens, diets or nutrition. */
export const hasDeclaration = ({ id, allergens, dietary, nutrition }: MenuProduct): boolean =>
  !!(allergens?.length || dietary?.length || nutrition || declarationFor(id));
