import { useAuthStore } from '../session/authStore.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../shifts/registerStatusStore.ts';
import { useShiftStore } from '../shifts/shiftStore.ts';

/** Whether nobody sells: the register is locked, a break runs, or the day is closed. */
export const isResting = (): boolean =>
  useAuthStore.getState().isLocked ||
  useShiftStore.getState().activeBreak !== null ||
  isDayCloseLock(useRegisterStatusStore.getState());
