import type { useCartStore } from '../cart/cartStore.ts';
import type { CartLine } from '../cart/lines/cartLine.ts';
import { calculateItemPrice } from '../cart/lines/linePrices.ts';
import { isLoadedOrderLocked } from '../cart/store/cartState.ts';
import type { Translate } from '../i18n/languageStore.ts';
import { CURRENCY } from '../money.ts';
import { summaryAdjustmentRows } from '../service/orders/payable.ts';

/** The cart as the customer sees it on the display page. */
export interface CartPreviewBody {
  items: CartPreviewEntry[];
  subtotalCents: number;
  taxCents: number;
  totalCents: number;
  fulfillmentType: string;
  tableNumber: string | null;
  currency: string;
}

interface CartPreviewEntry {
  name: string;
  quantity: number;
  /** Of the whole line, after what is taken off it. */
  priceCents: number;
  optionsText: string | null;
}

const previewEntry = (line: CartLine, priceCents: number): CartPreviewEntry => ({
  name: line.variant ? `${line.product.name} (${line.variant.name})` : line.product.name,
  quantity: line.quantity,
  priceCents,
  optionsText:
    [...line.addons.map(({ name }) => name), ...line.selectedOptions.map(({ optionName }) => optionName)]
      .filter(Boolean)
      .join(', ') || null,
});

/**
 * The lines at their prices and their sum, with an estimate of the tax at the standard rate. A loaded order without
 * ticket number shows the service's amounts instead, and how they lead to what is left to pay.
 */
export function buildCartPreview(cart: ReturnType<typeof useCartStore.getState>, tPrint: Translate): CartPreviewBody {
  const { items, loadedSettle } = cart;
  const sumCents = cart.getSubtotalCents();
  const isLoadedOrder = isLoadedOrderLocked(cart);
  const totalCents = isLoadedOrder ? cart.getSettleTotalCents() : sumCents;
  const adjustments = isLoadedOrder ? summaryAdjustmentRows(loadedSettle?.summary) : [];
  const storedCents = (isLoadedOrder && loadedSettle?.lineGrossCents) || [];
  return {
    items: [
      ...items.map((line, index) => previewEntry(line, storedCents[index] ?? calculateItemPrice(line))),
      ...adjustments.map(({ key, cents }) => ({
        name: tPrint(`loaded_order_row_${key}`),
        quantity: 1,
        priceCents: cents,
        optionsText: null,
      })),
    ],
    subtotalCents: adjustments.length ? totalCents : sumCents,
    taxCents: Math.round(sumCents - sumCents / 1.081),
    totalCents,
    fulfillmentType: cart.fulfillmentType,
    tableNumber: cart.tableNumber || null,
    currency: CURRENCY,
  };
}
