import { fieldsOf } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import { ApiFailure, statusOf } from '../service/apiFailure.ts';
import { answerOrFound } from '../service/openChoices.ts';
import { useAuthStore } from '../session/authStore.ts';
import { fetchShift, type StaffShift, shiftOf } from './shiftRecords.ts';

export interface FoundShift {
  shift: StaffShift | null;
  /** False when the service had an open one. */
  isNew: boolean;
}

const starts = new Map<string | undefined, Promise<FoundShift>>();

async function requestStart(): Promise<FoundShift> {
  try {
    const start = async () => shiftOf((await api.post('/pos/shifts/start', { openingCashCents: 0 })).data);
    return { shift: await answerOrFound(start(), fetchShift), isNew: true };
  } catch (error) {
    if (!(error instanceof ApiFailure) || statusOf(error) !== 409) throw error;
    return { shift: shiftOf(fieldsOf(error.response?.data).shift), isNew: false };
  }
}

/** Starts the shift of whoever is signed in. Who asks while that runs for the same person gets its answer. */
export function startShiftOnce(): Promise<FoundShift> {
  const personId = useAuthStore.getState().user?.id;
  const running = starts.get(personId) ?? requestStart().finally(() => starts.delete(personId));
  starts.set(personId, running);
  return running;
}
