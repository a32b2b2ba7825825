/*
 * Turns a query into a span that runs from midnight of its first day to the midnight after its
 * last, and adds the span before it. A month goes before from and to, and these before a named
 * period; with none of them it is today. Dates and names that cannot be read are refused with 400.
 */
import { Temporal } from 'temporal-polyfill';
import { Refusal } from '../requests/refusal.ts';
import type { Span } from './soldBetween.ts';

export interface PeriodQuery {
  period?: string;
  month?: string;
  from?: string;
  to?: string;
}

type Step = Temporal.DurationLike;

function readDate(text: string): Temporal.PlainDate {
  try {
    return Temporal.PlainDate.from(text);
  } catch {
    throw new Refusal(400, 'invalid_date', { date: text });
  }
}

/** The first day that is asked for, and how long it goes on from there. */
function asked(query: PeriodQuery, today: Temporal.PlainDate): [first: Temporal.PlainDate, step: Step] {
  if (query.month) return [readDate(`${query.month}-01`), { months: 1 }];
  if (query.from && query.to) {
    const [first, last] = [readDate(query.from), readDate(query.to)];
    if (Temporal.PlainDate.compare(first, last) > 0) throw new Refusal(400, 'invalid_date', query);
    // The last day counts too: from 1 to 16 February is 15 days apart, so the step is 16.
    return [first, { days: first.until(last).days + 1 }];
  }
  const monday = today.subtract({ days: today.dayOfWeek - 1 });
  const firstOfMonth = today.with({ day: 1 });
  const periods: Record<string, [Temporal.PlainDate, Step]> = {
    day: [today, { days: 1 }],
    yesterday: [today.subtract({ days: 1 }), { days: 1 }],
    week: [monday, { weeks: 1 }],
    last_week: [monday.subtract({ weeks: 1 }), { weeks: 1 }],
    month: [firstOfMonth, { months: 1 }],
    last_month: [firstOfMonth.subtract({ months: 1 }), { months: 1 }],
  };
  const found = periods[query.period ?? 'day'];
  if (!found) throw new Refusal(400, 'invalid_period', query);
  return found;
}

/** The span that is asked for, and the one before it: as far into it as the first one has come by now. */
export function readPeriod(query: PeriodQuery, now: Temporal.PlainDateTime): { span: Span; before: Span } {
  const [first, step] = asked(query, now.toPlainDate());
  const from = first.toPlainDateTime();
  const until = first.add(step).toPlainDateTime();
  // While the span runs, the one before ends a step before now: on 31 March at noon that is 28
  // February at noon in a common year, as Temporal keeps to the shorter month.
  const isRunning = Temporal.PlainDateTime.compare(now, until) < 0;
  return {
    span: { from, until },
    before: { from: first.subtract(step).toPlainDateTime(), until: isRunning ? now.subtract(step) : from },
  };
}
