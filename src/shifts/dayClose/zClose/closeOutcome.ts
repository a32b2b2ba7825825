import { forwardNow } from '../../../platform/clock.ts';
import { surely } from '../../../platform/surely.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../../session/registerStatusStore.ts';
import { loadSummaryForClose } from '../visit/daySummary.ts';
import { endSentClose, noteSealed, sentClose, type ZCloseRecord } from './zCloseRecord.ts';

const STATUS_TIMEOUT_MS = 3000;
const SURELY_ARRIVED_MS = 60_000;

/** When this run of the register first looked for it. Its clock may have been another before. */
let lookedFor: { at: number; since: number } | undefined;

function mayStillArrive({ at }: ZCloseRecord): boolean {
  if (lookedFor?.at !== at) lookedFor = { at, since: forwardNow() };
  return forwardNow() - lookedFor.since < SURELY_ARRIVED_MS;
}

/**
 * Whether a close without answer has sealed the day after all; null while nobody can say. The service may be slow to take
 * it or still be at work on it, so only after a while it counts that the day is open.
 */
export async function wasSealed(sent: ZCloseRecord): Promise<boolean | null> {
  const { wasDayClosed, summary: before } = sent;
  const isEarly = mayStillArrive(sent);
  const [status, summary] = await Promise.all([
    useRegisterStatusStore
      .getState()
      .refresh(STATUS_TIMEOUT_MS)
      .catch(() => null),
    loadSummaryForClose(),
  ]);
  const isNowClosed = status !== null && isDayCloseLock(status) && !wasDayClosed;
  // Each close begins a day with an id of its own.
  const isAnotherDay = before !== null && summary !== null && before.id !== summary.id;
  if (isNowClosed || isAnotherDay) return true;
  return !isEarly && status && (summary || !before) ? false : null;
}

/** Finds out what became of the last close, if its answer was lost, and notes it. Null while nobody can say. */
export async function settleSentClose(): Promise<{ notSealed?: ZCloseRecord } | null> {
  const sent = await surely(sentClose.read);
  if (!sent) return {};
  const isSealed = await wasSealed(sent);
  if (isSealed === null) return null;
  await (isSealed ? noteSealed(sent) : endSentClose(sent));
  return isSealed ? {} : { notSealed: sent };
}
