import { expect, test } from 'vitest';
import { holdTimers } from '../../fixtures/heldTimers.ts';
import { rangeToDates } from '../backoffice/movements/dayRange.ts';
import { closeMonthOf } from '../shifts/reports/reportPeriods.ts';
import { noteServiceTime } from './serviceClock.ts';

test('a register whose clock has lost the year still asks for the lists of today and the close of this month', () => {
  holdTimers(() => new Date(2020, 0, 1, 0, 5).getTime());
  noteServiceTime(new Date(2026, 2, 3, 12).toUTCString());
  expect(rangeToDates('7d')).toEqual({ from: '2026-02-25', to: '2026-03-03' });
  expect(closeMonthOf({ period: 'last_month', month: null, range: null, branch: '' })).toBe('2026-02');
});
