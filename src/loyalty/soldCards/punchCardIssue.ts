import type { CartLine } from '../../cart/lines/cartLine.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';

/** Makes the punch cards that were sold. None can be sold yet. */
export async function issueSoldPunchCards(_booked: OrderRecord, _sold: CartLine[]): Promise<void> {}
