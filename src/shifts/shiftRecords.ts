import { type FieldKinds, type Fields, fieldsOf, isRecord, withKinds } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';

export interface StaffShift {
  id: string;
  staffId?: string | null;
  staffName?: string | null;
  startedAt?: string | null;
  endedAt?: string | null;
  closingNote?: string | null;
}

export interface ShiftBreak {
  startedAt?: string | null;
  endedAt?: string | null;
  durationMin?: number | null;
  reason?: string | null;
}

const SHIFT: FieldKinds<StaffShift> = {
  id: 'string',
  staffId: 'string',
  staffName: 'string',
  startedAt: 'string',
  endedAt: 'string',
  closingNote: 'string',
};

/** What the service sends as a shift; null for anything without an id. */
export const shiftOf = (answer: unknown): StaffShift | null =>
  isRecord(answer) && answer.id ? withKinds(answer as unknown as StaffShift, SHIFT) : null;

/** The open shift of whoever is signed in. */
export const fetchShift = async (): Promise<StaffShift | null> => shiftOf((await api.get('/pos/shifts/current')).data);

/** The X report of a shift, open or ended. */
export async function fetchShiftReport({ id }: StaffShift, timeout?: number): Promise<Fields> {
  const { data } = await api.get(`/pos/shifts/${encodeURIComponent(id)}/x-report`, timeout ? { timeout } : {});
  return fieldsOf(data);
}

/** The break that has not ended. */
export async function fetchOpenBreak(shift: StaffShift, timeout?: number): Promise<ShiftBreak | null> {
  const { breaks } = await fetchShiftReport(shift, timeout);
  const open = Array.isArray(breaks) && breaks.find((entry) => isRecord(entry) && !entry.endedAt);
  return open || null;
}
