import { isCatalogueProductId, type ProductVariant } from '../../shop/products/catalogue.ts';
import { isOpenPriceProduct } from '../../shop/products/productEntry.ts';
import {
  type CustomerPriceList,
  customerUnitPriceCents,
  listProductOf,
  priceProductForCustomer,
  productPriceSignature,
  sameCustomerPriceMarker,
} from '../customerPrices.ts';
import type { CartLine, CustomerPriceMarker } from './cartLine.ts';
import { isMeasuredLine, measuredUnitPriceCents, overrideDiscount } from './linePrices.ts';
import { WITHOUT_PROMOTION } from './promotedLines.ts';

/** Whether a line may be sold at a business customer's price. */
export function isCustomerPriceCandidate(line: CartLine): boolean {
  const product = line.product && listProductOf(line.product);
  return (
    line.catalogLine === true &&
    isCatalogueProductId(product?.id) &&
    !isOpenPriceProduct(product) &&
    !line.openPriceCents &&
    !isMeasuredLine(line) &&
    !line.storedDeduction
  );
}

function customerPriceMarker(
  list: CustomerPriceList | null | undefined,
  line: CartLine,
  variant: ProductVariant | undefined,
): CustomerPriceMarker | undefined {
  const product = listProductOf(line.product);
  const unitCents = customerUnitPriceCents(list, product.id, variant?.id);
  if (!list || unitCents === null) return undefined;
  return {
    businessCustomerId: list.businessCustomerId,
    unitCents,
    listUnitCents: measuredUnitPriceCents(product, variant),
  };
}

/** The line as the list prices it, without a list at catalogue prices; the same record when nothing changes. */
export function applyCustomerPriceToLine(line: CartLine, list: CustomerPriceList | null | undefined): CartLine {
  if (!isCustomerPriceCandidate(line)) return line;
  const catalogueProduct = listProductOf(line.product);
  const listed = line.variant && catalogueProduct.variants?.find(({ id }) => id === line.variant?.id);
  if (line.variant && !listed && line.product !== catalogueProduct) {
    console.warn(
      '[Kundenpreise] Variante fehlt im Menü-Produkt — Zeile unverändert:',
      catalogueProduct.id,
      line.variant.id,
    );
    return line;
  }
  const catalogueVariant = listed ?? line.variant;
  const product = priceProductForCustomer(catalogueProduct, list, measuredUnitPriceCents) ?? catalogueProduct;
  const variant = product.variants?.find(({ id }) => id === catalogueVariant?.id) ?? catalogueVariant;
  const customerPrice = customerPriceMarker(list, line, catalogueVariant);
  if (
    (product === line.product || productPriceSignature(product) === productPriceSignature(line.product)) &&
    variant?.priceCents === line.variant?.priceCents &&
    sameCustomerPriceMarker(customerPrice, line.customerPrice)
  )
    return line;

  const priced: CartLine = {
    ...line,
    product,
    variant,
    customerPrice,
    // No promotion applies to a customer's price.
    ...(customerPrice && { promotionHint: undefined, freeItemPromo: undefined }),
    ...(customerPrice && line.promotionId && WITHOUT_PROMOTION),
  };
  if (line.overrideUnitCents) priced.itemDiscount = overrideDiscount(priced, line.overrideUnitCents);
  return priced;
}

/** The lines as the list prices them; the same list when no line changes. */
export function applyCustomerPrices(
  lines: CartLine[],
  list: CustomerPriceList | null | undefined,
): { items: CartLine[]; changed: boolean } {
  const items = lines.map((line) => applyCustomerPriceToLine(line, list));
  const changed = items.some((line, index) => line !== lines[index]);
  return { items: changed ? items : lines, changed };
}
