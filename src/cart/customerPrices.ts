import { amountOf } from '../money.ts';
import { now } from '../platform/clock.ts';
import { fieldsOf } from '../platform/outsideData.ts';
import type { MenuProduct, ProductVariant } from '../shop/products/catalogue.ts';
import type { CustomerPriceMarker } from './lines/cartLine.ts';
import { sameFields } from './sameFields.ts';

/** The highest unit price that a list may hold. */
export const CUSTOMER_PRICE_MAX_CENTS = 10_000_000;
export const CUSTOMER_PRICES_FETCH_TIMEOUT_MS = 8000;
/** How long the checkout waits for a list that is being loaded. */
export const CUSTOMER_PRICES_CHECKOUT_WAIT_MS = 2500;
export const CUSTOMER_PRICES_CACHE_PREFIX = 'pos_customer_prices_v1:';

/** A business customer's own unit prices. */
export interface CustomerPriceList {
  businessCustomerId: string;
  /** Kept with the list; the cart's discount takes the customer record's. */
  customerDiscountPct: number;
  /** Whether the customer's discount also applies to lines that are sold at these prices. */
  discountOnCustomerPrices: boolean;
  prices: CustomerPrice[];
  /** The same prices by `customerPriceKey`. */
  byKey: ReadonlyMap<string, number>;
  /** The products that have a price. */
  productIds: ReadonlySet<string>;
  fetchedAt: number;
  source: 'server' | 'cache';
}

export interface CustomerPrice {
  productId: string;
  variantId: string | null;
  priceCents: number;
}

export const customerPriceKey = (productId: string, variantId?: string | null): string =>
  `${productId}:${variantId ?? ''}`;

export const customerPricesCacheKey = (customerId: string): string => `${CUSTOMER_PRICES_CACHE_PREFIX}${customerId}`;

/** The customer's price for a product, or for one variant of it; null when the list has none. */
export const customerUnitPriceCents = (
  list: CustomerPriceList | null | undefined,
  productId: string | null | undefined,
  variantId?: string | null,
): number | null => list?.byKey.get(customerPriceKey(productId ?? '', variantId)) ?? null;

/** The catalogue's own record of a product. */
export const listProductOf = (product: MenuProduct): MenuProduct => product.customerPricedFrom ?? product;

const trimmedText = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** Reads a price list of the service or of the device; null when it cannot be used for this customer. */
export function normalizeCustomerPriceList(
  body: unknown,
  customerId: string,
  source: 'server' | 'cache',
  time = now(),
): CustomerPriceList | null {
  const fields = fieldsOf(body);
  if (!Array.isArray(fields.prices)) return null;
  const owner = fields.businessCustomerId ?? null;
  if (owner !== null && String(owner) !== String(customerId)) return null;

  const byPriceKey = new Map<string, CustomerPrice>();
  let skipped = 0;
  for (const entry of fields.prices) {
    const productId = trimmedText(entry?.productId);
    const variantId = trimmedText(entry?.variantId) || null;
    const priceCents: unknown = entry?.priceCents;
    if (productId && isPrice(priceCents))
      byPriceKey.set(customerPriceKey(productId, variantId), { productId, variantId, priceCents });
    else skipped += 1;
  }
  if (skipped) console.warn('[Kundenpreise] Einträge ohne gültigen Preis übergangen:', skipped, customerId);

  const prices = [...byPriceKey.values()];
  const storedAt = source === 'cache' ? Number(fields.fetchedAt ?? Number.NaN) : Number.NaN;
  return {
    businessCustomerId: String(customerId),
    customerDiscountPct: Math.min(Math.max(amountOf(fields.customerDiscountPct), 0), 100),
    discountOnCustomerPrices: fields.discountOnCustomerPrices === true,
    prices,
    byKey: new Map([...byPriceKey].map(([key, { priceCents }]) => [key, priceCents])),
    productIds: new Set(prices.map(({ productId }) => productId)),
    fetchedAt: Number.isFinite(storedAt) ? storedAt : time,
    source,
  };
}

const isPrice = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= CUSTOMER_PRICE_MAX_CENTS;

/** The list as it is kept on the device. */
export function serializeCustomerPriceList(list: CustomerPriceList): string {
  const { businessCustomerId, customerDiscountPct, discountOnCustomerPrices, prices, fetchedAt } = list;
  return JSON.stringify({ businessCustomerId, customerDiscountPct, discountOnCustomerPrices, prices, fetchedAt });
}

/**
 * A copy of the product as the customer buys it. Where the list has no price it costs what the catalogue charges; null
 * when the list has none at all for the product.
 */
export function priceProductForCustomer(
  product: MenuProduct,
  list: CustomerPriceList | null | undefined,
  listUnitCents: (product: MenuProduct, variant?: ProductVariant | null) => number,
): MenuProduct | null {
  const catalogueProduct = listProductOf(product);
  if (!list?.productIds.has(catalogueProduct.id)) return null;
  const { posPriceCents: _, ...rest } = catalogueProduct;
  const priceOf = (variant?: ProductVariant) =>
    customerUnitPriceCents(list, catalogueProduct.id, variant?.id) ?? listUnitCents(catalogueProduct, variant);
  return {
    ...rest,
    basePriceCents: priceOf(),
    ...(rest.variants && { variants: rest.variants.map((variant) => ({ ...variant, priceCents: priceOf(variant) })) }),
    customerPricedFrom: catalogueProduct,
    customerPricedFor: list.businessCustomerId,
  };
}

/** A text that differs whenever the prices of two products differ. */
export function productPriceSignature(product: MenuProduct | null | undefined): string {
  if (!product) return '';
  const variants = (product.variants ?? []).map(({ id, priceCents }) => `${id}=${priceCents}`).join(',');
  return `${product.customerPricedFor ?? ''}|${product.basePriceCents}|${product.posPriceCents ?? ''}|${variants}`;
}

export const sameCustomerPriceMarker = (
  one: CustomerPriceMarker | null | undefined,
  other: CustomerPriceMarker | null | undefined,
): boolean => sameFields(one, other, ['businessCustomerId', 'unitCents', 'listUnitCents']);
