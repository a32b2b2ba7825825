import type { Translate } from '../../i18n/languageStore.ts';
import { amountOf, formatChf } from '../../money.ts';
import { isMeasuredProduct, type MenuProduct } from '../../shop/products/catalogue.ts';
import { declarationFor } from '../../shop/products/declarations.ts';
import { isOpenPriceProduct } from '../../shop/products/productEntry.ts';

function unitPrice({ posPriceCents, variants, basePriceCents }: MenuProduct, t: Translate): string {
  if (amountOf(posPriceCents)) return formatChf(amountOf(posPriceCents));
  if (variants?.length)
    return t('price_from', { price: formatChf(Math.min(...variants.map(({ priceCents }) => amountOf(priceCents)))) });
  return formatChf(amountOf(basePriceCents));
}

/** The catalogue's price, whoever buys and whatever promotion runs; "CHF 32.00/kg" for what is weighed. */
export function tilePrice(product: MenuProduct, t: Translate): string {
  if (isOpenPriceProduct(product)) return t('open_price_tile');
  return isMeasuredProduct(product) ? `${unitPrice(product, t)}/${product.unit}` : unitPrice(product, t);
}

/** What the search says of a product: its plain price. One that is sold in sizes may have none of its own. */
export const foundPrice = (product: MenuProduct, t: Translate): string =>
  isOpenPriceProduct(product) || !amountOf(product.basePriceCents)
    ? tilePrice(product, t)
    : formatChf(amountOf(product.basePriceCents));

/** Whether there is something to tell about allergens, diets or nutrition. */
export const hasDeclaration = ({ id, allergens, dietary, nutrition }: MenuProduct): boolean =>
  !!(allergens?.length || dietary?.length || nutrition || declarationFor(id));
