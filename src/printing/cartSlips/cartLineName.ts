import type { CartLine } from '../../cart/lines/cartLine.ts';
import { amountAndName } from '../layouts/receiptItems.ts';

/** "2x Brezel", "0.345 kg Gruyère". */
export const cartLineName = ({ quantity, measuredQty, product }: CartLine): string =>
  amountAndName({ quantity, measuredQty, unit: product.unit, productName: product.name });
