import { serviceNow } from '../../service/serviceClock.ts';
import { canSeeRevenue, type SignedInUser } from '../../session/signedInUser.ts';

/*
 * Which receipts the register shows: those of the last 48 hours, and to the management also any single day and a search
 * of the last 60 days.
 */

export const RECEIPT_HISTORY_MAX_DAYS = 60;
export const RECEIPT_WINDOW_HOURS = 48;
/** The service sends no more at once. */
export const RECEIPT_LIST_LIMIT = 200;
export const RECEIPT_HISTORY_SEARCH_MIN = 3;

export type TicketsTab = 'bon' | 'done' | 'storno' | 'return' | 'all';

/** A day by how long ago it is, 0 for today; undefined for the last 48 hours. */
export type HistoryDay = number | undefined;

export const canSeeReceiptHistory = (user: SignedInUser | null): boolean => canSeeRevenue(user);

export const canStepOlder = (day: HistoryDay): boolean => day === undefined || day < RECEIPT_HISTORY_MAX_DAYS;
export const canStepNewer = (day: HistoryDay): boolean => day !== undefined;

/** The next day in that direction. The 48 hours reach into yesterday, so the day before that comes next. */
export function stepHistoryDay(day: HistoryDay, direction: 'older' | 'newer'): HistoryDay {
  if (direction === 'older') return day === undefined ? 2 : Math.min(day + 1, RECEIPT_HISTORY_MAX_DAYS);
  return day === undefined || day <= 0 ? undefined : day - 1;
}

export function clampHistoryDay(value: unknown): HistoryDay {
  const day = Math.floor(Number(value ?? Number.NaN));
  return Number.isFinite(day) ? Math.min(Math.max(day, 0), RECEIPT_HISTORY_MAX_DAYS) : undefined;
}

export const historyDayOptions = (): number[] => Array.from({ length: RECEIPT_HISTORY_MAX_DAYS + 1 }, (_, day) => day);

/** Midnight here, so many days ago. The calendar counts, not the hours: some days have 23 or 25. */
export function historyDayStart(daysBack: number, reference = serviceNow()): Date {
  const today = new Date(reference);
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() - daysBack);
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

export function historyDayRange(
  daysBack: number,
  reference = serviceNow(),
): { from: string; to: string; date: string } {
  const start = historyDayStart(daysBack, reference);
  const [year, month, day] = [start.getFullYear(), start.getMonth(), start.getDate()];
  return {
    from: start.toISOString(),
    to: new Date(year, month, day, 23, 59, 59, 999).toISOString(),
    date: `${year}-${twoDigits(month + 1)}-${twoDigits(day)}`,
  };
}

/** "Di 03.03.2026" */
export function historyDayText(daysBack: number, language = 'de', reference = serviceNow()): string {
  const day = historyDayStart(daysBack, reference);
  const date = `${twoDigits(day.getDate())}.${twoDigits(day.getMonth() + 1)}.${day.getFullYear()}`;
  try {
    return `${day.toLocaleDateString(language, { weekday: 'short' })} ${date}`;
  } catch {
    return date;
  }
}

const ERROR_KEYS = ['receipts_history_forbidden', 'receipts_history_too_old'];

/** The key of the text for a list that the service did not give. */
export const historyErrorKey = (code: string | undefined): string =>
  ERROR_KEYS.find((key) => key === code) ?? 'receipts_history_load_failed';

/** What to search the last 60 days for: of several numbers the last one, which was scanned just now. */
export function historySearchTerm(text: string): string | undefined {
  const whole = text.trim();
  const words = whole.split(/\s+/);
  const term = words.length > 1 && words.every((word) => /\d/.test(word)) ? (words.at(-1) ?? '') : whole;
  return term.length >= RECEIPT_HISTORY_SEARCH_MIN ? term : undefined;
}

interface Asked {
  tab: TicketsTab;
  lang: string;
}

const query = (parts: Record<string, string | number>): string =>
  Object.entries(parts)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&');

export const historySearchQuery = ({ tab, lang, term }: Asked & { term: string }): string =>
  query({ tab: tab === 'bon' ? 'all' : tab, lang, hours: RECEIPT_HISTORY_MAX_DAYS * 24, search: term });

export function ticketsQuery({
  tab,
  lang,
  daysAgo,
  now: reference,
}: Asked & { daysAgo?: unknown; now?: number }): string {
  const day = tab === 'bon' ? undefined : clampHistoryDay(daysAgo);
  return query({
    tab,
    lang,
    ...(day === undefined ? { hours: RECEIPT_WINDOW_HOURS } : historyDayRange(day, reference)),
  });
}
