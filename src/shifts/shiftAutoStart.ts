export type ShiftStartOutcome =
  | 'started'
  | 'already_open'
  | 'blocked_day_close'
  | 'blocked_register_open'
  | 'blocked_status_unknown'
  | 'deferred_payment'
  | 'failed'
  | 'superseded'
  | 'skipped_not_logged_in'
  | 'skipped_recent';

/** Sees to it that whoever is signed in has an open shift. Never rejects. No shift is started yet. */
export const ensureShiftAfterLogin = async (_reason: string): Promise<ShiftStartOutcome> => 'failed';

/** Forgets who waits for a shift. */
export const resetShiftAutoStart = (): void => {};
