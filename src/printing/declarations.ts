import type { CartLine } from '../cart/cartLine.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';

/** Any line that tells its product. */
export type DeclaredLine = Pick<OrderLine, 'productId' | 'note'> & Partial<Pick<CartLine, 'product'>>;

/** No product's declarations are known yet, so no line prints any. */
export const allergenLineFor = (
  _line: DeclaredLine,
  _order: Pick<OrderRecord, 'note'>,
  _t: (key: string) => string,
): string | null => null;

export const warrantyLineFor = (_line: DeclaredLine, _t: (key: string) => string): string | null => null;
