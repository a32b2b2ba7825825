import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { createCustomItem } from '../../shop/products/customItem.ts';

/** What a repair or special order costs, as a line of the cart: its sale is known by it. */
export interface ChargedLine {
  productId: string;
  name: string;
}

/** These lines are taxed at the standard rate, whichever rates the location has. */
const STANDARD_RATE = 8.1;

/** Puts the amount into the cart. Null when the cart takes nothing now, which it says itself. */
export function chargeInCart(name: string, cents: number): ChargedLine | null {
  const { t } = useLanguageStore.getState();
  const taxRate = {
    id: '',
    locationId: '',
    name: t('tax_standard'),
    rate: STANDARD_RATE,
    isDefault: false,
    isActive: true,
  };
  const product = createCustomItem(name, cents, taxRate);
  return useCartStore.getState().addItem(product) ? { productId: product.id, name } : null;
}

/** Whether its price lies in the cart already: whoever wants to charge it once more has only looked something up. */
export const isBeingCharged = (name: string): boolean =>
  useCartStore.getState().items.some(({ product }) => product.name === name && product.basePriceCents > 0);

/** What lies in the cart is not paid yet. */
export const isInCart = ({ productId }: ChargedLine): boolean =>
  useCartStore.getState().items.some(({ product }) => product.id === productId);

/** Whether this is how a sale holds it. Where the service keeps no product of a line, its name has to do. */
export const isChargedLine = (sold: OrderLine, { productId, name }: ChargedLine): boolean =>
  sold.productId ? sold.productId === productId : sold.productName === name;
