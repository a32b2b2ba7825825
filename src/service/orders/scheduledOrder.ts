import { clockTime } from '../../i18n/clockTime.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { shortDay } from '../../i18n/shortDay.ts';
import { serviceNow } from '../serviceClock.ts';
import type { OrderRecord } from './orderRecord.ts';

const timeOf = (value: string | null | undefined): number => (value ? Date.parse(value) : Number.NaN);

/** A pre-order: the customer chose its time. */
export const isScheduledOrder = (order: OrderRecord | null | undefined): boolean =>
  !!order && !Number.isNaN(timeOf(order.scheduledFor)) && order.isScheduled !== false;

/** "heute", "morgen", or weekday and date. */
export function formatScheduledDay(time: string | null | undefined, t: Translate): string {
  const date = new Date(timeOf(time));
  if (Number.isNaN(date.getTime())) return '';
  const today = new Date(serviceNow());
  const tomorrow = new Date(today);
  tomorrow.setDate(today.getDate() + 1);
  if (date.toDateString() === today.toDateString()) return t('today');
  if (date.toDateString() === tomorrow.toDateString()) return t('tomorrow');
  return shortDay(date);
}

/** The day and the time of day. */
export function formatScheduledFor(time: string | null | undefined, t: Translate): string {
  const day = formatScheduledDay(time, t);
  if (!day) return '';
  return `${day} ${clockTime(time)}`;
}

export const formatScheduledWhen = (time: string | null | undefined, t: Translate, withTime: boolean): string =>
  withTime ? formatScheduledFor(time, t) : formatScheduledDay(time, t);

export function scheduledLabelKey(fulfillmentType: string | null | undefined): string {
  if (fulfillmentType === 'DELIVERY') return 'preorder_delivery_at';
  if (fulfillmentType === 'DINE_IN') return 'preorder_dine_in_at';
  return 'preorder_pickup_at';
}
