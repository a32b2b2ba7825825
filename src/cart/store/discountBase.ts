import type { CustomerPriceList } from '../customerPrices.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { calculateItemPrice, isMeasuredLine, selectionTextSurchargeCents, unitBaseCents } from '../lines/linePrices.ts';
import type { CartState } from './cartState.ts';

/*
 * The lines that a percentage takes its share of. Only the business customer's own discount leaves lines out: those
 * that already sell at the customer's prices, unless the price list says otherwise.
 */

type DiscountedCart = Pick<CartState, 'items' | 'discount' | 'businessCustomer' | 'customerPrices'>;

/** The price list in use: it has to belong to the customer on the cart. */
export const activeCustomerPriceList = ({
  businessCustomer,
  customerPrices,
}: Pick<CartState, 'businessCustomer' | 'customerPrices'>): CustomerPriceList | null =>
  businessCustomer && customerPrices?.businessCustomerId === businessCustomer.id ? customerPrices : null;

/** Whether a line of a ticket was sold at the customer's price, as far as its amounts can tell. */
export function isLoadedCustomerPriceLine(
  line: CartLine | null | undefined,
  list: CustomerPriceList | null | undefined,
): boolean {
  if (!line?.product || !list?.productIds.has(line.product.id)) return false;
  if (line.catalogLine || line.customerPrice || isMeasuredLine(line)) return false;
  const unitCents = unitBaseCents(line) - selectionTextSurchargeCents(line.optionsText);
  return list.prices.some(({ productId, priceCents }) => productId === line.product.id && priceCents === unitCents);
}

/** Whether a percentage on the cart applies to the line. */
export function lineInDiscountBase(line: CartLine, cart: DiscountedCart): boolean {
  const { discount } = cart;
  if (discount?.type !== 'PERCENTAGE' || !discount.businessAuto) return true;
  const list = activeCustomerPriceList(cart);
  if (line.customerPrice) return list?.discountOnCustomerPrices === true;
  return !list || list.discountOnCustomerPrices || !isLoadedCustomerPriceLine(line, list);
}

export const discountBaseCents = (cart: DiscountedCart): number =>
  cart.items.reduce((sum, line) => (lineInDiscountBase(line, cart) ? sum + calculateItemPrice(line) : sum), 0);

export const discountExcludesCustomerPriceLines = (cart: DiscountedCart): boolean =>
  cart.items.some((line) => !lineInDiscountBase(line, cart));
