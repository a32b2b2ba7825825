import type { Translate } from '../../i18n/languageStore.ts';
import { amountOf, formatChf } from '../../money.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { declarationFor } from '../../shop/products/declarations.ts';
import { isOpenPriceProduct } from '../../shop/products/productEntry.ts';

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
