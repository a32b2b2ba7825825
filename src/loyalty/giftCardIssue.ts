import type { CartLine } from '../cart/cartLine.ts';
import type { OrderRecord } from '../orders/orderRecord.ts';

/** Makes the gift cards that were sold. None can be sold yet. */
export async function issueSoldGiftCards(_booked: OrderRecord, _sold: CartLine[]): Promise<void> {}
