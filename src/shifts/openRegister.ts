import { uuid } from '../platform/uuid.ts';
import { api } from '../service/api.ts';
import { isNetworkFailure } from '../service/apiFailure.ts';
import { readDayClosedOpenError } from '../session/dayCloseGate.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { loadShiftAfterOpening } from './shiftAutoStart.ts';

const STATUS_TIMEOUT_MS = 3000;

/** The typed opening cash in Rappen: what stands before a comma, 0 for nothing; null for what is no amount. */
export function readOpeningCash(text: string): number | null {
  const cents = Math.round(Number.parseFloat(text || '0') * 100);
  return cents >= 0 ? cents + 0 : null;
}

/** The answer may be lost although the register was opened. */
const isOpenAllTheSame = (): Promise<boolean> =>
  useRegisterStatusStore
    .getState()
    .refresh(STATUS_TIMEOUT_MS)
    .then(
      ({ locked }) => !locked,
      () => false,
    );

/** Begins a register day with this cash; rejects with the service's refusal. */
export async function openRegisterWithOpeningCash(openingCashCents: number): Promise<void> {
  const { beginOpen, finishOpen, applyDayClosed } = useRegisterStatusStore.getState();
  beginOpen();
  try {
    // The browser may send it again by itself.
    const headers = { 'Idempotency-Key': uuid() };
    await api.post('/pos/register/open', { openingCashCents }, { headers, unclearIsNoAnswer: true });
  } catch (error) {
    if (!isNetworkFailure(error) || !(await isOpenAllTheSame())) {
      const refusal = readDayClosedOpenError(error);
      if (refusal) applyDayClosed(refusal.reopenAllowedAt);
      finishOpen(false);
      throw error;
    }
  }
  finishOpen(true);
  void loadShiftAfterOpening();
}
