import { useNoticeStore } from '../../platform/notices.ts';
import type { CartLine } from '../cartLine.ts';
import { useCartStore } from '../cartStore.ts';
import type { MenuProduct } from '../catalogue.ts';
import { calculateItemPrice } from '../linePrices.ts';
import { type Promotion, sanitizePromotion } from '../promotion.ts';
import { promotionClock } from '../promotionClock.ts';
import { usePromotionsStore } from '../promotionsStore.ts';
import { freshCart } from './cartState.ts';

/*
 * The real cart store for tests: each begins with an empty cart and no promotions.
 */

export const cart = () => useCartStore.getState();

export function startCart(): void {
  usePromotionsStore.getState().reset();
  cart().clearCart();
  useCartStore.setState({ ...freshCart, fulfillmentType: 'PICKUP' });
  useNoticeStore.setState({ alerts: [], toasts: [] });
}

export const promotion = (fields: object = {}): Promotion =>
  sanitizePromotion({
    id: 'promotion',
    name: 'Apéro',
    discountType: 'PERCENTAGE',
    discountValue: 10,
    scope: 'ALL',
    ...fields,
  }) as Promotion;

/** The service gives these promotions now. */
export function offer(...promotions: Promotion[]): void {
  usePromotionsStore.setState({ promotions, loaded: true, loadedAt: promotionClock.now() });
  cart().recomputePromotions();
}

export const product = (id: string, basePriceCents: number, fields: Partial<MenuProduct> = {}): MenuProduct => ({
  id,
  name: id,
  basePriceCents,
  ...fields,
});

/** Adds a line as a tap on the product does, or as the fields say. */
export function add(
  sold: MenuProduct,
  fields: Partial<CartLine> & { quantity?: number; fromCatalogue?: boolean } = {},
): void {
  cart().addItem(
    sold,
    fields.variant,
    fields.addons,
    fields.selectedOptions,
    fields.quantity,
    fields.note,
    fields.itemDiscount,
    fields.serialNumber,
    fields.measuredQty,
    fields.fromCatalogue ?? true,
    fields.overrideUnitCents,
    fields.course,
  );
}

/** "2 kaffee 810": quantity, product and price of each line. */
export const lines = (): string[] =>
  cart().items.map((line) => `${line.quantity} ${line.product.id} ${calculateItemPrice(line)}`);

/** The titles of the alerts shown since the last look. */
export function alerts(): string[] {
  const titles = useNoticeStore.getState().alerts.map(({ title }) => title);
  useNoticeStore.setState({ alerts: [] });
  return titles;
}

/** The toasts shown since the last look. */
export function toasts(): string[] {
  const texts = useNoticeStore.getState().toasts.map(({ text }) => text);
  useNoticeStore.setState({ toasts: [] });
  return texts;
}
