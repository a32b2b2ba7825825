import { every, type Stop } from '../../platform/clock.ts';
import { useCartStore } from '../cartStore.ts';
import { PROMOTION_TICK_MS, PROMOTIONS_RELOAD_MS } from './promotion.ts';
import { usePromotionsStore } from './promotionsStore.ts';

/**
 * Keeps promotions right while the main shell is open: the list is loaded now and again, and the cart follows their
 * hours without a tap. The answer ends it.
 */
export function keepPromotionsCurrent(): Stop {
  const load = () => void usePromotionsStore.getState().load();
  load();
  const stops = [
    every(PROMOTIONS_RELOAD_MS, load),
    every(PROMOTION_TICK_MS, () => void useCartStore.getState().recomputePromotions()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
