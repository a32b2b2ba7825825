import type { CartLine } from '../../cart/lines/cartLine.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';

/** Makes the gift cards that were sold. None can be sold yet. */
export async function issueSoldGiftCards(_booked: OrderRecord, _sold: CartLine[]): Promise<void> {}
