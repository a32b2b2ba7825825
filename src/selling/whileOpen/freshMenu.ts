import { useCartStore } from '../../cart/cartStore.ts';
import { forwardNow, type Stop } from '../../platform/clock.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';

const STAYS_FRESH_MS = 5 * 60_000;

/**
 * Loads the menu, and now and then anew between two sales, since nobody tells what changes: the owner sets prices at another
 * register, and some products are sold at certain hours only.
 */
export function keepMenuFresh(): Stop {
  let loadedAt = 0;
  const load = () => {
    loadedAt = forwardNow();
    void useMenuStore.getState().load();
  };
  load();
  return useCartStore.subscribe(({ items }, before) => {
    const isSaleOver = !items.length && before.items.length > 0;
    if (isSaleOver && forwardNow() - loadedAt >= STAYS_FRESH_MS) load();
  });
}
