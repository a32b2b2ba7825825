import { clockTime } from '../../i18n/clockTime.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { tableText } from '../../service/orders/tableText.ts';
import type { KitchenReadyEvent } from '../../service/realtime.ts';
import type { KitchenReadyEntry } from './kitchenReadyStore.ts';

/** Where an order has to be brought, or how it is called out. */
function placeOf({ tableNumber, referenceNumber, ticketNumber, orderNumber }: KitchenReadyEvent, t: Translate): string {
  const number = referenceNumber ? `#${referenceNumber}` : ticketNumber || orderNumber || '';
  return tableText(tableNumber, t) || number;
}

function stateOf({ complete, stationLabel }: KitchenReadyEvent, t: Translate): string {
  if (complete) return t('kitchen_ready_title_complete');
  return stationLabel
    ? t('kitchen_ready_title_partial', { station: stationLabel })
    : t('kitchen_ready_partial_generic');
}

/** "Tisch 7 — fertig zum Abholen", "#42 · Pizza fertig" */
export function kitchenReadyTitle(event: KitchenReadyEvent, t: Translate): string {
  const place = placeOf(event, t);
  return [...(place ? [place, event.complete ? '—' : '·'] : []), stateOf(event, t)].join(' ');
}

/** "Küche · Sandra · 12:47" */
export const kitchenReadyHeader = ({ payload, receivedAt }: KitchenReadyEntry, t: Translate): string =>
  [t('kitchen_ready_header'), payload.staffName, clockTime(receivedAt)].filter(Boolean).join(' · ');

/** "2× Rösti, 1× Salat" */
export const kitchenReadyLines = (
  { items }: KitchenReadyEvent,
  nameOf: (productId: string, booked: string) => string,
): string =>
  (Array.isArray(items) ? items : [])
    .flatMap((item) =>
      item?.productName ? [`${item.quantity ?? 1}× ${nameOf(item.productId ?? '', item.productName)}`] : [],
    )
    .join(', ');
