/*
 * Gives a shop its first stock together with a history that explains it. The goods start at zero,
 * and dated moves are then played through `moveStock`, so each quantity is the sum of its
 * movements. Reservations come last, since they look for goods that are already in the list. The
 * past is made by handing over the shop with a clock set back.
 */
import { guests } from '../guests/people.ts';
import type { Shop } from '../shop.ts';
import { moveStock, reserveStock, type StockItem, type StockReason } from './stock.ts';

/**
 * The quantity stays 0 here because the 'INITIAL' move brings the goods in; a number in both
 * places would count twice.
 */
const item = (
  productId: string,
  reorderPoint: number,
  elsewhere: number,
  more: Partial<StockItem> = {},
): StockItem => ({
  productId,
  quantity: 0,
  reservedQuantity: 0,
  reorderPoint,
  elsewhere,
  ...more,
});

/**
 * A function rather than a constant, because moves change the items in place and each shop needs
 * objects of its own.
 */
const goods = (): StockItem[] => [
  item('trauring-gelbgold', 1, 2, { variantId: 'trauring-gelbgold-weite-52' }),
  item('trauring-gelbgold', 1, 1, { variantId: 'trauring-gelbgold-weite-56' }),
  item('trauring-gelbgold', 1, 0, { variantId: 'trauring-gelbgold-weite-60' }),
  item('solitaerring', 1, 0),
  item('perlencollier', 1, 2),
  item('panzerkette', 5, 12.5, { unit: 'm' }),
  item('creolen', 4, 6),
  item('perlstecker', 2, 3),
  item('armbanduhr', 1, 1),
  item('uhrenarmband-schwarz', 10, 8),
  item('uhrenarmband-braun', 10, 14),
  item('knopfzelle', 50, 80),
  item('manschettenknoepfe', 2, 1),
  item('schmucketui', 40, 120),
  item('feingoldgranulat', 0, 40, { unit: 'g' }),
];

/**
 * `product` holds the variant's id where the stock item has one, otherwise the product's.
 */
type Move = [hoursAgo: number, product: string, quantityDelta: number, reason: StockReason, notes?: string];

/**
 * Oldest first, because each movement records the quantity it leaves behind. For
 * `uhrenarmband-schwarz` that runs 18, 9, 34, 28, 29, 27.
 */
const moves: Move[] = [
  [900, 'trauring-gelbgold-weite-52', 3, 'INITIAL'],
  [900, 'trauring-gelbgold-weite-56', 5, 'INITIAL'],
  [900, 'trauring-gelbgold-weite-60', 2, 'INITIAL'],
  [900, 'solitaerring', 2, 'INITIAL'],
  [900, 'perlencollier', 3, 'INITIAL'],
  [900, 'panzerkette', 10, 'INITIAL'],
  [900, 'creolen', 12, 'INITIAL'],
  [900, 'perlstecker', 6, 'INITIAL'],
  [900, 'armbanduhr', 4, 'INITIAL'],
  [900, 'uhrenarmband-schwarz', 18, 'INITIAL'],
  [900, 'uhrenarmband-braun', 15, 'INITIAL'],
  [900, 'knopfzelle', 140, 'INITIAL'],
  [900, 'manschettenknoepfe', 3, 'INITIAL'],
  [900, 'schmucketui', 300, 'INITIAL'],
  [900, 'feingoldgranulat', 150, 'INITIAL'],
  [520, 'panzerkette', -3.25, 'POS_SALE'],
  [475, 'creolen', -3, 'POS_SALE'],
  [450, 'feingoldgranulat', -21.5, 'ADJUSTMENT', 'Für eine Anfertigung eingeschmolzen'],
  [330, 'solitaerring', -1, 'TRANSFER_OUT', 'An die Filiale Bahnhofplatz'],
  [310, 'manschettenknoepfe', -1, 'SALE'],
  [240, 'trauring-gelbgold-weite-56', -2, 'POS_SALE'],
  [170, 'perlstecker', -1, 'INVENTORY', 'Beim Zählen fehlte ein Paar'],
  [145, 'schmucketui', -36, 'POS_SALE'],
  [122, 'uhrenarmband-schwarz', -9, 'POS_SALE'],
  [98, 'uhrenarmband-schwarz', 25, 'RECEIPT', 'Lieferung Uhrenteile Grenchen AG'],
  [97, 'knopfzelle', -22, 'POS_SALE'],
  [76, 'uhrenarmband-schwarz', -6, 'TRANSFER_OUT', 'An die Filiale Bahnhofplatz'],
  [74, 'armbanduhr', -1, 'POS_SALE'],
  [50, 'panzerkette', -3, 'POS_SALE'],
  [49, 'uhrenarmband-schwarz', 1, 'RETURN', 'Falsche Breite'],
  [27, 'uhrenarmband-schwarz', -2, 'POS_SALE'],
  [26, 'schmucketui', -1, 'WASTE', 'Verschluss gebrochen'],
  [3, 'creolen', -1, 'POS_SALE'],
  [2, 'knopfzelle', 20, 'RECEIPT', 'Lieferung Uhrenteile Grenchen AG'],
  [1, 'trauring-gelbgold-weite-60', 1, 'TRANSFER_IN', 'Von der Filiale Bahnhofplatz'],
];

/** The jeweller's goods and how they came to be as many. Some are kept back for customers. */
export function fillStock(shop: Shop): void {
  // The copy is shallow: `stock` and `stockMovements` are still the shop's own arrays, so moves
  // land there and only the time differs. One hour is 3600000 milliseconds.
  const then = (hoursAgo: number): Shop => ({ ...shop, now: () => shop.now() - hoursAgo * 3_600_000 });
  shop.stock.push(...goods());
  for (const [hoursAgo, id, quantityDelta, reason, notes] of moves) {
    // An item without a variant is found by its product id through the default; a ring with
    // variants is found only by the variant's.
    const moved = shop.stock.find(({ productId, variantId = productId }) => variantId === id);
    if (moved) moveStock(then(hoursAgo), moved, { quantityDelta, reason, notes, userName: 'Sandra Keller' });
  }
  const [[nina], [marco]] = guests;
  // After 2 - 1 = 1 this keeps back the last ring. Both reservations are pushed behind movements
  // that are newer, so the order of the array is not the order in time.
  reserveStock(then(30), { productId: 'solitaerring', quantity: 1, notes: nina, userName: 'Luca Brunner' });
  reserveStock(then(5), { productId: 'feingoldgranulat', quantity: 20, notes: marco, userName: 'Luca Brunner' });
}
