// One stock: what is sold, brought back, kept for a customer or sent back to a supplier moves it and stands in its list.
import { findProduct } from '../goods/prices.ts';
import type { Product } from '../goods/product.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Order, OrderLine } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';

export interface StockItem {
  productId: string;
  variantId?: string;
  /** Without it, pieces are counted. */
  unit?: 'g' | 'm';
  quantity: number;
  /** Still in the stock, and promised to somebody. */
  reservedQuantity: number;
  reorderPoint: number;
  /** What lies in the other branch. */
  elsewhere: number;
}

export type StockReason =
  | 'POS_SALE'
  | 'SALE'
  | 'RECEIPT'
  | 'RETURN'
  | 'TRANSFER_IN'
  | 'TRANSFER_OUT'
  | 'ADJUSTMENT'
  | 'INVENTORY'
  | 'WASTE'
  | 'RESERVATION'
  | 'RESERVATION_RELEASE'
  | 'INITIAL';

export interface StockMovement {
  id: string;
  createdAt: string;
  productId: string;
  productName: string;
  quantityDelta: number;
  newQuantity: number;
  reason: StockReason;
  userName: string | undefined;
  notes: string | undefined;
  /** The sale that moved it. */
  orderId?: string | undefined;
}

type Goods = { productId?: string | null | undefined; variantId?: string | undefined };
type About = Pick<StockMovement, 'userName' | 'notes' | 'orderId'>;

/** Quantities have three decimals at most. */
export const rounded = (quantity: number): number => Math.round(quantity * 1000) / 1000;

/** A variant names itself behind its product. */
export function stockName({ productId, variantId }: StockItem, product: Product | undefined): string {
  const variant = product?.variants.find(({ id }) => id === variantId);
  return [product?.name ?? productId, variant?.name].filter(Boolean).join(', ');
}

/** Whoever names no variant gets the one of which most is there. */
export const findStock = (shop: Shop, { productId, variantId }: Goods): StockItem | undefined =>
  shop.stock
    .filter((item) => item.productId === productId && (!variantId || item.variantId === variantId))
    .toSorted((one, other) => other.quantity - one.quantity)[0];

export function moveStock(
  shop: Shop,
  item: StockItem,
  { quantityDelta, ...about }: Pick<StockMovement, 'quantityDelta' | 'reason'> & Partial<About>,
): void {
  item.quantity = rounded(item.quantity + quantityDelta);
  shop.stockMovements.push({
    userName: undefined,
    notes: undefined,
    ...about,
    id: shop.id(),
    createdAt: new Date(shop.now()).toISOString(),
    productId: item.productId,
    productName: stockName(item, findProduct(shop, item.productId)),
    quantityDelta: rounded(quantityDelta),
    newQuantity: item.quantity,
  });
}

const piecesOf = ({ measuredQty, quantity }: Pick<OrderLine, 'measuredQty' | 'quantity'>) => measuredQty || quantity;

/** Sold goods leave the stock, once for each sale. */
export function takeSoldGoods(shop: Shop, { id: orderId, items, source, orderNumber, staffName }: Order): void {
  if (shop.stockMovements.some((movement) => movement.orderId === orderId)) return;
  const reason = source.startsWith('POS') ? 'POS_SALE' : 'SALE';
  for (const line of items) {
    const item = findStock(shop, line);
    const about = { reason, userName: staffName, notes: orderNumber || undefined, orderId } as const;
    if (item) moveStock(shop, item, { quantityDelta: -piecesOf(line), ...about });
  }
}

/** What a customer brings back lies in the stock again. */
export function takeBackGoods(
  shop: Shop,
  { id: orderId, orderNumber }: Order,
  returned: { line: OrderLine; quantity: number }[],
  userName: string,
): void {
  if (!shop.stockMovements.some((movement) => movement.orderId === orderId)) return;
  for (const { line, quantity } of returned) {
    const item = findStock(shop, line);
    const quantityDelta = (piecesOf(line) * quantity) / line.quantity;
    if (item) moveStock(shop, item, { quantityDelta, reason: 'RETURN', userName, notes: orderNumber, orderId });
  }
}

interface Reserved extends Goods, Partial<About> {
  quantity: number;
}

/** Keeps goods back for a customer. They stay in the stock until they are fetched. */
export function reserveStock(shop: Shop, goods: Reserved): void {
  const { userName, notes } = goods;
  const item = findStock(shop, goods);
  if (!item) throw new Refusal(404, 'product_not_found');
  item.reservedQuantity = rounded(item.reservedQuantity + goods.quantity);
  moveStock(shop, item, { quantityDelta: 0, reason: 'RESERVATION', userName, notes });
}

/** The customer does not want them any more, or fetches them: only then do they leave the stock. */
export function endReservation(shop: Shop, goods: Reserved, { isFetched }: { isFetched: boolean }): void {
  const { userName, notes } = goods;
  const item = shop.stock.find((each) => each.productId === goods.productId && each.reservedQuantity >= goods.quantity);
  if (!item) return;
  item.reservedQuantity = rounded(item.reservedQuantity - goods.quantity);
  const change = isFetched
    ? ({ quantityDelta: -goods.quantity, reason: 'POS_SALE' } as const)
    : ({ quantityDelta: 0, reason: 'RESERVATION_RELEASE' } as const);
  moveStock(shop, item, { ...change, userName, notes });
}
