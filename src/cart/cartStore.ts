import { create, type StoreApi, type UseBoundStore } from 'zustand';
import { settleBlockReason } from '../service/orders/payable.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import { usePromotionsStore } from './promotions/promotionsStore.ts';
import type { CartAccess, CartStore, CartTotals } from './store/cartActions.ts';
import { promotionQuestions } from './store/cartPromotions.ts';
import { freshCart, isLoadedOrderLocked } from './store/cartState.ts';
import { discountCents, settleCents, subtotalCents, taxBreakdown, taxCents, totalCents } from './store/cartTotals.ts';
import { customerPriceActions, customerPriceLoads } from './store/customerPriceActions.ts';
import { lineActions } from './store/lineActions.ts';
import { linePreview } from './store/linePreview.ts';
import { askingFirst } from './store/peoplesChanges.ts';
import { priceWrites } from './store/pricedWrites.ts';
import { saleActions } from './store/saleActions.ts';
import { ticketActions } from './store/ticketActions.ts';

function cartTotals({ getState }: CartAccess): CartTotals {
  const taxExempt = () => useFeaturesStore.getState().features.taxExempt;
  const getTaxCents = () => taxCents(getState(), taxExempt());
  return {
    getSubtotalCents: () => subtotalCents(getState()),
    getDiscountCents: () => discountCents(getState()),
    getTaxBreakdown: () => taxBreakdown(getState(), taxExempt()),
    getTaxCents,
    getNetSubtotalCents: () => subtotalCents(getState()) - discountCents(getState()) - getTaxCents(),
    getTotalCents: () => totalCents(getState()),
    getRoundingDiffCents: () => totalCents(getState()) - (subtotalCents(getState()) - discountCents(getState())),
    getSettleTotalCents: () => settleCents(getState()),
    getSettleBlockReason: () => (isLoadedOrderLocked(getState()) ? settleBlockReason(getState().loadedSettle) : null),
    getGrandTotalCents: () => settleCents(getState()) + getState().tipCents,
    getItemCount: () => getState().items.reduce((sum, { quantity }) => sum + quantity, 0),
  };
}

/** The one cart of the register. Whatever changes in it is priced before anybody sees it. */
export const useCartStore: UseBoundStore<Omit<StoreApi<CartStore>, 'setState'> & CartAccess> = create<CartStore>()(
  (_set, _get, store) => {
    const cart = priceWrites(store);
    const loads = customerPriceLoads(cart);
    const actions = {
      ...lineActions(cart),
      ...saleActions(cart, loads.end),
      ...customerPriceActions(cart, loads),
      ...ticketActions(cart, loads.end),
    };
    return {
      ...freshCart,
      ...actions,
      ...askingFirst(actions),
      ...promotionQuestions(cart),
      ...linePreview(cart),
      ...cartTotals(cart),
      setPromotionsFrozen: (frozen) => {
        if (cart.getState().promotionsFrozen !== (frozen === true))
          cart.setState({ promotionsFrozen: frozen === true });
      },
      recomputePromotions: (options) => cart.reprice(options?.force === true),
    };
  },
);

/** Prices the cart anew whenever the promotions were loaded; the answer ends that. */
export const followPromotions = (): (() => void) =>
  usePromotionsStore.subscribe((now, before) => {
    const isNew =
      now.promotions !== before.promotions || now.loadedAt !== before.loadedAt || now.loaded !== before.loaded;
    if (now.loaded && isNew) useCartStore.getState().recomputePromotions();
  });
