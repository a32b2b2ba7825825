import { useLanguageStore } from '../../i18n/languageStore.ts';
import { localDay } from '../../platform/localDay.ts';
import { showAlert } from '../../platform/notices.ts';
import { dayFromToday } from '../../service/serviceClock.ts';

/** Two calendar days ("2026-03-01"), both included. */
export interface DayRange {
  from: string;
  to: string;
}

export const MOVEMENT_RANGES = ['today', '7d', '30d', 'month'] as const;
export type RangeKey = (typeof MOVEMENT_RANGES)[number] | 'custom';

/** Which days somebody looks at. */
export interface RangeChoice {
  key: RangeKey;
  fromText: string;
  toText: string;
  /** The typed days, once they were confirmed. */
  custom: DayRange | null;
}

export const newRangeChoice = (key: RangeKey): RangeChoice => ({ key, fromText: '', toText: '', custom: null });

/** "1.2.2026" as "2026-02-01"; null for what is no day. */
export function parseDayInput(text: string): string | null {
  const [, day, month, year] = /^([0-3]?\d)\.([01]?\d)\.(\d{4})$/.exec(text.trim()) ?? [];
  if (!day) return null;
  const date = new Date(Number(year), Number(month) - 1, Number(day));
  const isThatDay =
    date.getFullYear() === Number(year) && date.getMonth() === Number(month) - 1 && date.getDate() === Number(day);
  return isThatDay ? localDay(date) : null;
}

/** The days of a key, up to today; of any other than these, the current month so far. */
export function rangeToDates(key: string): DayRange {
  const to = dayFromToday();
  if (key === 'today') return { from: to, to };
  if (key === '7d') return { from: dayFromToday(-6), to };
  if (key === '30d') return { from: dayFromToday(-29), to };
  return { from: `${to.slice(0, 8)}01`, to };
}

/** The days that are chosen; null while typed ones wait to be confirmed. */
export const chosenDays = ({ key, custom }: RangeChoice): DayRange | null =>
  key === 'custom' ? custom : rangeToDates(key);

/** The two typed days, whichever came first; an alert says when one of them is none. */
export function confirmTypedDays({ fromText, toText }: RangeChoice): DayRange | null {
  const days = [parseDayInput(fromText), parseDayInput(toText)];
  const [from, to] = days.toSorted();
  if (from && to && !days.includes(null)) return { from, to };
  refuseDays();
  return null;
}

export function refuseDays(): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('error'), t('range_custom_invalid'));
}
