import { shortDay } from '../../../i18n/shortDay.ts';

/** "Sa., 14.11." for "2026-11-14"; what is no day stands as it came. */
export function formatBookingDay(date: string | null | undefined): string {
  const text = String(date ?? '');
  const day = new Date(`${text.slice(0, 10)}T12:00:00`);
  if (Number.isNaN(day.getTime())) return text;
  return shortDay(day);
}
