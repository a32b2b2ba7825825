import { amountOf } from '../../money.ts';
import { fieldsOf, recordsOf, textOf } from '../../platform/outsideData.ts';

export interface WorkingTime {
  name: string;
  minutes: number;
}

type Entry = ReturnType<typeof fieldsOf>;

const nameOf = ({ staffName, name }: Entry): string => textOf(staffName) || textOf(name);

/** The service has added it up by itself. */
const summedUp = (summary: unknown): WorkingTime[] =>
  recordsOf(summary)
    .map((row) => ({
      name: nameOf(row),
      minutes: Math.max(0, Math.round(amountOf(row.totalMinutes ?? row.minutes))),
    }))
    .filter(({ name }) => name && name !== '-');

/** Whoever has not clocked out works until now. */
function addedUp(entries: unknown, now: number): WorkingTime[] {
  const minutes = new Map<string, number>();
  for (const entry of recordsOf(entries)) {
    const name = nameOf(entry);
    const start = Date.parse(textOf(entry.clockIn));
    const end = entry.clockOut ? Date.parse(textOf(entry.clockOut)) : now;
    if (name && end > start) minutes.set(name, (minutes.get(name) ?? 0) + Math.round((end - start) / 60_000));
  }
  return [...minutes].map(([name, sum]) => ({ name, minutes: sum }));
}

/** How long everybody has worked this week. */
export function readWorkingTimes(answer: unknown, now: number): WorkingTime[] {
  const { summary, entries } = fieldsOf(answer);
  const rows = summedUp(summary);
  return rows.length ? rows : addedUp(entries, now);
}

/** "38:05 h". */
export const formatWorkingTime = (minutes: number): string =>
  `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')} h`;
