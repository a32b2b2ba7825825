import { clockTime } from '../../i18n/clockTime.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { type OrderRecord, statusLabelKey } from '../../service/orders/orderRecord.ts';
import { tableText } from '../../service/orders/tableText.ts';

const FULFILLMENT_KEYS: Readonly<Record<string, string>> = {
  DELIVERY: 'delivery',
  PICKUP: 'pickup',
  DINE_IN: 'dine_in',
};

/** "Lieferung"; nothing for a kind that has no text. */
export function fulfillmentLabel({ fulfillmentType }: OrderRecord, t: Translate): string {
  const key = FULFILLMENT_KEYS[fulfillmentType ?? ''];
  return key ? t(key) : '';
}

/** What staff call an order by: its table, or how it leaves the house and its number. */
export function orderTitle(order: OrderRecord, t: Translate): { name: string; number?: string } {
  const { fulfillmentType, tableNumber, referenceNumber, ticketNumber, orderNumber } = order;
  const table = tableText(tableNumber, t);
  if (fulfillmentType === 'DINE_IN' && table) return { name: table };
  const label = fulfillmentLabel(order, t) || (fulfillmentType ?? '');
  return { name: label, number: referenceNumber ? `#${referenceNumber}` : ticketNumber || orderNumber || '' };
}

export function statusLabel({ status }: OrderRecord, t: Translate): string {
  const key = statusLabelKey(status);
  return key ? t(key) : '—';
}

type StatusTone = 'warning' | 'info' | 'indigo' | 'success' | 'danger';

const TONES: Readonly<Record<string, StatusTone>> = {
  SUBMITTED: 'warning',
  CONFIRMED: 'info',
  PREPARING: 'indigo',
  READY: 'success',
  PAID: 'success',
  CANCELLED: 'danger',
  CANCELED: 'danger',
  REJECTED: 'danger',
};

export const statusTone = ({ status }: OrderRecord): StatusTone | 'neutral' => TONES[status ?? ''] ?? 'neutral';

/** "01.01. 12:46" */
export function orderTime({ createdAt }: OrderRecord): string {
  const time = new Date(createdAt ?? '');
  if (Number.isNaN(time.getTime())) return '';
  const day = time.toLocaleDateString('de-CH', { day: '2-digit', month: '2-digit' });
  return `${day} ${clockTime(time)}`;
}
