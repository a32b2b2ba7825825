import type { Translate } from '../i18n/languageStore.ts';
import { formatDateAndTime, printLocale } from '../i18n/printLocale.ts';
import { serviceNow } from '../service/serviceClock.ts';
import { normalizeReopenAllowedAt } from './registerStatusStore.ts';

/** The reopen time while it still lies ahead. */
export function reopenAllowedAtPending(reopenAllowedAt: unknown, currentTime = serviceNow()): string | null {
  const time = normalizeReopenAllowedAt(reopenAllowedAt);
  return time && Date.parse(time) > currentTime ? time : null;
}

/** Date and time of day for a person at the register. */
export function formatReopenAllowedAt(reopenAllowedAt: unknown, language: string): string | null {
  const time = normalizeReopenAllowedAt(reopenAllowedAt);
  return time && formatDateAndTime(new Date(time), printLocale(language));
}

/** When a register whose day is closed may be opened again. */
export function dayClosedReopenMessage(t: Translate, reopenAllowedAt: unknown, language: string): string {
  const time = formatReopenAllowedAt(reopenAllowedAt, language);
  return time ? t('day_closed_reopen_at', { time }) : t('day_closed_reopen_next_day');
}
