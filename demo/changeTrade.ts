import type { Shop } from './shop.ts';

/** The bakery becomes a jeweller's shop, which keeps a stock, or a bakery again. Its till, staff and books stay. */
export function changeTrade(shop: Shop): void {
  const jewelryMode = !shop.features.jewelryMode;
  Object.assign(shop.features, {
    jewelryMode,
    businessMode: jewelryMode ? 'retail' : 'food',
    mainCategory: jewelryMode ? 'schmuck' : 'baeckerei',
    wmsTier: jewelryMode ? 'basic' : 'none',
  });
  [shop.menu, shop.otherMenu] = [shop.otherMenu, shop.menu];
  shop.events.emit('features:updated');
}
