import { serviceNow } from '../../service/serviceClock.ts';

export type PeriodKey = 'day' | 'yesterday' | 'week' | 'last_week' | 'month' | 'last_month' | 'custom';

/** Calendar days as text: "2026-03-01". */
export interface DateRange {
  from: string;
  to: string;
}

/** What the figures are asked for. A chosen month comes before the period, which stays underneath. */
export interface Selection {
  period: PeriodKey;
  month: string | null;
  range: DateRange | null;
  /** "" for the location that is signed in, "ALL", or the id of a branch. */
  branch: string;
}

/** In the order of their chips, with the keys of their texts. */
export const PERIODS: { key: PeriodKey; label: string; comparison: string }[] = [
  { key: 'day', label: 'reports_tab_today', comparison: 'reports_vs_yesterday' },
  { key: 'yesterday', label: 'reports_tab_yesterday', comparison: 'reports_vs_yesterday' },
  { key: 'week', label: 'reports_tab_this_week', comparison: 'reports_vs_last_week' },
  { key: 'last_week', label: 'reports_tab_last_week', comparison: 'reports_vs_last_week' },
  { key: 'month', label: 'reports_tab_this_month', comparison: 'reports_vs_last_month' },
  { key: 'last_month', label: 'reports_tab_last_month', comparison: 'reports_vs_last_month' },
  { key: 'custom', label: 'reports_tab_custom', comparison: 'reports_vs_previous_period' },
];

export const comparisonText = ({ period, month }: Selection): string =>
  PERIODS.find(({ key }) => key === (month ? 'month' : period))?.comparison ?? '';

/** Whether it is a single day, whose revenue is shown by the hour. */
export function isOneDay({ period, month, range }: Selection): boolean {
  if (month) return false;
  return period === 'day' || period === 'yesterday' || (period === 'custom' && !!range && range.from === range.to);
}

/** The query of its figures; null while there are no dates to ask for. */
export function summaryQuery({ period, month, range, branch }: Selection): Record<string, string> | null {
  if (!month && period === 'custom' && !range) return null;
  const asked: Record<string, string> = month ? { month } : period === 'custom' && range ? { ...range } : { period };
  return { ...asked, ...(branch && { locationId: branch }) };
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** The first day of the month that lies so many months back. */
function monthBefore(months: number): Date {
  const today = new Date(serviceNow());
  return new Date(today.getFullYear(), today.getMonth() - months, 1);
}

const monthValue = (date: Date): string => `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}`;

/** The month whose close can be printed; null for all that is no whole month. */
export function closeMonthOf({ period, month }: Selection): string | null {
  if (month) return month;
  if (period === 'month') return monthValue(monthBefore(0));
  return period === 'last_month' ? monthValue(monthBefore(1)) : null;
}

/** The last twelve months, this one first: "2026-12", "Dezember 2026". */
export const monthList = (locale: string): { value: string; label: string }[] =>
  Array.from({ length: 12 }, (_, months) => {
    const date = monthBefore(months);
    return { value: monthValue(date), label: date.toLocaleDateString(locale, { month: 'long', year: 'numeric' }) };
  });

/** "1.3.2026" as "2026-03-01"; null for what is no day of the calendar. */
function readDate(text: string): string | null {
  const [, day, month, year] = /^(\d{1,2})\.(\d{1,2})\.(\d{4})$/.exec(text.trim()) ?? [];
  if (!day || !month || !year) return null;
  const date = new Date(Number(year), Number(month) - 1, Number(day));
  const isReal =
    date.getFullYear() === Number(year) && date.getMonth() === Number(month) - 1 && date.getDate() === Number(day);
  return isReal ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : null;
}

/** Two typed dates; null when one is invalid or they stand the wrong way round. */
export function readRange(fromText: string, toText: string): DateRange | null {
  const [from, to] = [readDate(fromText), readDate(toText)];
  return from && to && from <= to ? { from, to } : null;
}
