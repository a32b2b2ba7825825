import { expect, test } from 'vitest';
import { holdTimers } from '../../fixtures/heldTimers.ts';
import { rangeToDates } from '../backoffice/movements/dayRange.ts';
import { closeMonthOf } from '../shifts/reports/reportPeriods.ts';
import { hasElapsed } from '../tables/reservations/reservation.ts';
import { historyDayRange } from '../tickets/screen/receiptHistory.ts';
import { noteServiceTime } from './serviceClock.ts';

test('a register whose clock has lost the year still shows the lists and guests of today, and closes the right month', () => {
  holdTimers(() => new Date(2020, 0, 1, 0, 5).getTime());
  noteServiceTime(new Date(2026, 2, 3, 12).toUTCString());
  expect(rangeToDates('7d')).toEqual({ from: '2026-02-25', to: '2026-03-03' });
  expect(closeMonthOf({ period: 'last_month', month: null, range: null, branch: '' })).toBe('2026-02');
  expect(historyDayRange(1).date).toBe('2026-03-02');
  const guests = ['11:30', '12:30'].map((time) => ({ id: time, date: '2026-03-03', time }));
  expect(guests.map((one) => hasElapsed(one))).toEqual([true, false]);
});
