import { useAuthStore } from '../session/authStore.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { useShiftStore } from '../shifts/shiftStore.ts';

/** Whether nobody sells: the register is locked, a break runs, or the day is closed. */
export function isResting(): boolean {
  // While the service is asked for the lock, the screen is covered already.
  const { isLocked, isLocking } = useAuthStore.getState();
  const onBreak = useShiftStore.getState().activeBreak !== null;
  return isLocked || isLocking || onBreak || isDayCloseLock(useRegisterStatusStore.getState());
}
