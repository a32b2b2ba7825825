import { fieldsOf, filledText, recordsOf } from '../../../platform/outsideData.ts';

/** A day on which a product can be sold, 0 is Sunday: between two times, or all day when it has none. */
export interface ScheduleRule {
  day: number;
  from?: string;
  to?: string;
}

export interface AvailabilitySchedule {
  rules: ScheduleRule[];
}

/** One day in the editor, as it is typed. */
export interface ScheduleRow {
  day: number;
  enabled: boolean;
  from: string;
  to: string;
}

/** In the order of the editor. */
export const SCHEDULE_DAYS = [
  { day: 1, labelKey: 'schedule_day_mon' },
  { day: 2, labelKey: 'schedule_day_tue' },
  { day: 3, labelKey: 'schedule_day_wed' },
  { day: 4, labelKey: 'schedule_day_thu' },
  { day: 5, labelKey: 'schedule_day_fri' },
  { day: 6, labelKey: 'schedule_day_sat' },
  { day: 0, labelKey: 'schedule_day_sun' },
] as const;

export const SCHEDULE_TIME_PATTERN = /^([01]\d|2[0-3]):[0-5]\d$/;

/** The stored rules of a schedule, whatever it is. */
export const rulesOf = (schedule: unknown) => recordsOf(fieldsOf(schedule).rules);

/** The seven days of the editor. Of several rules for one day the first counts. */
export function scheduleToRows(schedule: unknown): ScheduleRow[] {
  const rules = rulesOf(schedule);
  return SCHEDULE_DAYS.map(({ day }) => {
    const rule = rules.find((each) => each.day === day);
    return { day, enabled: rule !== undefined, from: filledText(rule?.from) ?? '', to: filledText(rule?.to) ?? '' };
  });
}

/** What the service is sent; null when no day is switched on. */
export function rowsToSchedule(
  rows: readonly ScheduleRow[],
): { schedule: AvailabilitySchedule | null } | { error: 'invalid_time' } {
  const rules: ScheduleRule[] = [];
  for (const { day, enabled, from, to } of rows) {
    if (!enabled) continue;
    if (!from.trim() && !to.trim()) {
      rules.push({ day });
      continue;
    }
    if (![from, to].every((time) => SCHEDULE_TIME_PATTERN.test(time)) || from === to) return { error: 'invalid_time' };
    rules.push({ day, from, to });
  }
  return { schedule: rules.length ? { rules } : null };
}

/** Puts the colon into a time while it is typed: 1, 12, 12:3, 12:30. */
export function typedTime(text: string): string {
  const digits = text.replace(/\D/g, '').slice(0, 4);
  return digits.length > 2 ? `${digits.slice(0, 2)}:${digits.slice(2)}` : digits;
}
