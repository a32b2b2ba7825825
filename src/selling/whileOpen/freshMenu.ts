import { useCartStore } from '../../cart/cartStore.ts';
import { every, forwardNow, type Stop } from '../../platform/clock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { isResting } from '../isResting.ts';

const STAYS_FRESH_MS = 5 * 60_000;
/** Short beside that: a device that wakes up must know today's prices before the first guest pays. */
const LOOK_EVERY_MS = 5000;

/**
 * Loads the menu, and now and then anew while nothing is in the cart and somebody may sell, since nobody tells what changes: the
 * owner sets prices at another register, and some products are sold at certain hours only.
 */
export function keepMenuFresh(): Stop {
  let loadedAt = 0;
  const load = () => {
    loadedAt = forwardNow();
    void useMenuStore.getState().load();
  };
  const refresh = () => {
    const { items } = useCartStore.getState();
    if (!items.length && !isResting() && forwardNow() - loadedAt >= STAYS_FRESH_MS) load();
  };
  load();
  const stops = [useCartStore.subscribe(refresh), useAuthStore.subscribe(refresh), every(LOOK_EVERY_MS, refresh)];
  return () => {
    for (const stop of stops) stop();
  };
}
