import { getBusinessMode } from '../../shop/businessMode.ts';
import { printText } from '../printText.ts';

const KEYS = new Map([
  ['DINE_IN', 'dine_in'],
  ['PICKUP', 'pickup'],
  ['DELIVERY', 'delivery'],
]);

/** How an order reaches its guest; a way unknown here stands as it came. */
export function fulfilmentText(fulfillmentType: string, text: (key: string) => string = printText): string {
  const key = KEYS.get(fulfillmentType);
  return key ? text(key) : fulfillmentType;
}

/** Whether customers read it on their papers: a ring or a haircut is neither eaten here nor taken along. */
export const saysFulfilment = (fulfillmentType: string | null | undefined): fulfillmentType is string =>
  !!fulfillmentType && (fulfillmentType === 'DELIVERY' || getBusinessMode() === 'food');
