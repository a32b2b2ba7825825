import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { validTime } from '../../printing/receiptRules.ts';

/** "12.12.2026 10:24"; empty when nobody knows. */
export function jobTime(at: string | null | undefined): string {
  const time = validTime(at);
  return time ? formatDateAndTime(time, PAPER_LOCALE) : '';
}
