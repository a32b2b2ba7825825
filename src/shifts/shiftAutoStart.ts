import { useOpenDialogsStore } from '../cart/openDialogsStore.ts';
import { after, now } from '../platform/clock.ts';
import { useAuthStore } from '../session/authStore.ts';
import { isDayCloseLock, isOpenScreenVisible, useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { isCardPaymentActive } from '../terminals/terminalLock.ts';
import { createShiftAutoStart } from './createShiftAutoStart.ts';
import { useRunningWork } from './runningWork.ts';
import { fetchShift } from './shiftRecords.ts';
import { useShiftStore } from './shiftStore.ts';
import { startShiftOnce } from './startShift.ts';

const status = useRegisterStatusStore.getState;

const autoStart = createShiftAutoStart({
  // Whoever has locked the register is away; unlocking it asks again.
  getSession: () => {
    const { user, isLoggedIn, isLocked, isLocking } = useAuthStore.getState();
    return { userId: user?.id ?? null, signedIn: isLoggedIn && !isLocked && !isLocking };
  },
  fetchRegisterStatus: () => status().refresh(),
  getKnownStatus: status,
  getRegisterFlags: () => ({ openScreenVisible: isOpenScreenVisible(), openInFlight: status().openInFlight }),
  fetchCurrentShift: fetchShift,
  startShift: startShiftOnce,
  getStoredShift: () => useShiftStore.getState().currentShift,
  adoptShift: (shift, skipsBreak) => useShiftStore.getState().adopt(shift, skipsBreak),
  // Whoever goes home gets no new shift while the report of the old one prints.
  isSaleBusy: () =>
    Object.keys(useOpenDialogsStore.getState().openDialogs).length > 0 ||
    isCardPaymentActive() ||
    useRunningWork.getState().endingShift,
  onSaleStateChange: useOpenDialogsStore.subscribe,
  now,
  after,
  log: (message, detail = '') => console.info('[Schicht]', message, detail),
});

/** Sees to it that whoever is signed in has an open shift. Never rejects. */
export const ensureShiftAfterLogin = autoStart.ensureShiftAfterLogin;

/** Forgets who waits for a shift. */
export const resetShiftAutoStart = autoStart.reset;

export const loadShiftAfterOpening = autoStart.loadAfterRegisterOpen;

/** The close of a day ends every shift, whichever register it was made at; once the next day is open, new ones start. */
export const followRegisterStatus = (): (() => void) =>
  useRegisterStatusStore.subscribe((now, before) => {
    if (isDayCloseLock(now) && !isDayCloseLock(before)) {
      useShiftStore.getState().reset();
      void ensureShiftAfterLogin('register-changed');
    }
    const fields = ['known', 'locked', 'lockReason', 'openInFlight', 'openScreens'] as const;
    if (fields.some((field) => now[field] !== before[field])) autoStart.onRegisterChanged();
  });
