import type { Stop } from '../platform/clock.ts';
import { errorCodeOf } from '../service/apiFailure.ts';
import { isDayCloseLock, type RegisterLock } from '../session/registerStatusStore.ts';
import type { StaffShift } from './shiftRecords.ts';
import type { FoundShift } from './startShift.ts';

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

export interface ShiftOperations {
  getSession: () => { userId: string | null; signedIn: boolean };
  fetchRegisterStatus: () => Promise<Pick<RegisterLock, 'locked' | 'lockReason'>>;
  getKnownStatus: () => Pick<RegisterLock, 'locked' | 'lockReason'> & { known: boolean };
  getRegisterFlags: () => { openScreenVisible: boolean; openInFlight: boolean };
  fetchCurrentShift: () => Promise<StaffShift | null>;
  startShift: () => Promise<FoundShift>;
  getStoredShift: () => StaffShift | null;
  adoptShift: (shift: StaffShift | null, skipsBreak?: boolean) => void;
  isSaleBusy: () => boolean;
  /** Terminals that begin or end a payment send no notice. */
  onSaleStateChange: (callback: () => void) => Stop;
  now: () => number;
  after: (ms: number, run: () => void) => Stop;
  log: (message: string, detail?: unknown) => void;
}

const DEFAULTS = {
  /** After a run that found or started a shift, the same person's next one is skipped for so long. */
  successThrottleMs: 10_000,
  /** The same after any run, for reasons that nobody gave on purpose. */
  passiveGapMs: 3000,
  /** From a change of the register that may let somebody go on to the next run. */
  reopenGraceMs: 4000,
  paymentRecheckMs: 5000,
  paymentRecheckMax: 120,
};
const PASSIVE_REASONS = ['foreground', 'app-ready'];
const MAX_WAITS = 3;
const MAX_PASSES = 6;

const textOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/**
 * Sees to it that whoever is signed in has an open shift: never while the register waits to be opened, and never in the way
 * of a sale. Runs go one after the other, and each ends when its person has left.
 */
export function createShiftAutoStart(ops: ShiftOperations, options: Partial<typeof DEFAULTS> = {}) {
  const limits = { ...DEFAULTS, ...options };
  let chain: Promise<unknown> = Promise.resolve();
  const inFlight = new Map<string, Promise<ShiftStartOutcome>>();
  let last: { userId: string; at: number; outcome: ShiftStartOutcome } | null = null;
  /** Who could not get a shift because of how the register stood. */
  let pendingUserId: string | null = null;
  let stopGrace: Stop | null = null;

  const signedInId = (): string | null => {
    try {
      const { userId, signedIn } = ops.getSession();
      return signedIn ? userId : null;
    } catch {
      return null;
    }
  };
  const cancelGrace = () => {
    stopGrace?.();
    stopGrace = null;
  };
  const settle = () => {
    pendingUserId = null;
    cancelGrace();
  };
  const isBeingOpened = () => {
    const { openInFlight, openScreenVisible } = ops.getRegisterFlags();
    return openInFlight || openScreenVisible;
  };
  const isKnownClosed = () => {
    const status = ops.getKnownStatus();
    return status.known && isDayCloseLock(status);
  };
  /** Puts a run at the end of the chain. */
  const queue = <Result>(run: () => Promise<Result>): Promise<Result> => {
    const queued = chain.then(run);
    chain = queued.catch(() => {});
    return queued;
  };

  /** Answers false when the sale went on for longer than anybody waits. */
  const untilSaleRests = () =>
    new Promise<boolean>((resolve) => {
      let checks = 0;
      let stopTimer: Stop = () => {};
      const isBusy = () => {
        try {
          return ops.isSaleBusy();
        } catch {
          return false;
        }
      };
      const finish = (rests: boolean) => {
        stopWatching();
        stopTimer();
        resolve(rests);
      };
      const check = () => {
        checks += 1;
        if (!isBusy()) finish(true);
        else if (checks >= limits.paymentRecheckMax) finish(false);
        else stopTimer = ops.after(limits.paymentRecheckMs, check);
      };
      const stopWatching = ops.onSaleStateChange(() => {
        if (!isBusy()) finish(true);
      });
      stopTimer = ops.after(limits.paymentRecheckMs, check);
      if (!isBusy()) finish(true);
    });

  const start = async (isStillHere: () => boolean): Promise<ShiftStartOutcome> => {
    try {
      const { shift, isNew } = await ops.startShift();
      if (!isStillHere()) return 'superseded';
      if (isNew && !shift) {
        ops.log('Schichtstart ohne Schicht in der Antwort');
        return 'failed';
      }
      if (shift) ops.adoptShift(shift, isNew);
      return isNew ? 'started' : 'already_open';
    } catch (error) {
      if (!isStillHere()) return 'superseded';
      ops.log('Schichtstart fehlgeschlagen', errorCodeOf(error) ?? textOf(error));
      return 'failed';
    }
  };

  /** Looks once how everything stands; null when a sale has begun meanwhile. */
  const pass = async (userId: string, isStillHere: () => boolean): Promise<ShiftStartOutcome | null> => {
    const staffId = ops.getStoredShift()?.staffId;
    if (staffId && staffId !== userId) ops.adoptShift(null);
    if (isBeingOpened()) return 'blocked_register_open';
    let status: Pick<RegisterLock, 'locked' | 'lockReason'>;
    try {
      status = await ops.fetchRegisterStatus();
    } catch (error) {
      if (!isStillHere()) return 'superseded';
      ops.log('Kassen-Status nicht lesbar — kein Schichtstart', textOf(error));
      return 'blocked_status_unknown';
    }
    if (!isStillHere()) return 'superseded';
    if (isDayCloseLock(status)) {
      if (ops.getStoredShift()) ops.adoptShift(null);
      return 'blocked_day_close';
    }
    if (isBeingOpened()) return 'blocked_register_open';
    let open: StaffShift | null;
    try {
      open = await ops.fetchCurrentShift();
    } catch (error) {
      if (!isStillHere()) return 'superseded';
      ops.log('Laufende Schicht nicht lesbar — kein Schichtstart', textOf(error));
      return 'failed';
    }
    if (!isStillHere()) return 'superseded';
    if (open) {
      ops.adoptShift(open);
      return 'already_open';
    }
    if (ops.isSaleBusy()) return null;
    if (isBeingOpened()) return 'blocked_register_open';
    return isKnownClosed() ? 'blocked_day_close' : start(isStillHere);
  };

  const run = async (userId: string, reason: string): Promise<ShiftStartOutcome> => {
    const isStillHere = () => signedInId() === userId;
    let waits = 0;
    for (let passes = 0; passes < MAX_PASSES; passes += 1) {
      if (!isStillHere()) return 'superseded';
      if (!ops.isSaleBusy()) {
        const outcome = await pass(userId, isStillHere);
        if (outcome) return outcome;
      } else {
        if (waits === MAX_WAITS) break;
        waits += 1;
        ops.log(`Zahlung/Dialog offen — Schichtprüfung wartet (${reason})`);
        if (!(await untilSaleRests())) break;
      }
    }
    return isStillHere() ? 'deferred_payment' : 'superseded';
  };

  const runAndNote = async (userId: string, reason: string): Promise<ShiftStartOutcome> => {
    let outcome: ShiftStartOutcome;
    try {
      outcome = await run(userId, reason);
      if (outcome === 'started' || outcome === 'already_open') settle();
      else if (outcome.startsWith('blocked') || outcome === 'deferred_payment') pendingUserId = userId;
    } catch (error) {
      ops.log('Schichtprüfung abgebrochen', textOf(error));
      outcome = 'failed';
    }
    inFlight.delete(userId);
    last = { userId, at: ops.now(), outcome };
    ops.log(`Schicht nach Anmeldung (${reason}): ${outcome}`);
    return outcome;
  };

  const isThrottled = (userId: string, reason: string): boolean => {
    if (last?.userId !== userId) return false;
    const elapsed = ops.now() - last.at;
    if (elapsed < 0) return false;
    const hasSucceeded = last.outcome === 'started' || last.outcome === 'already_open';
    return (
      (hasSucceeded && elapsed < limits.successThrottleMs && ops.getStoredShift() !== null) ||
      (PASSIVE_REASONS.includes(reason) && elapsed < limits.passiveGapMs)
    );
  };

  const ensureShiftAfterLogin = async (reason: string): Promise<ShiftStartOutcome> => {
    try {
      const userId = signedInId();
      if (!userId) return 'skipped_not_logged_in';
      const running = inFlight.get(userId);
      if (running) return await running;
      if (isThrottled(userId, reason)) return 'skipped_recent';
      const queued = queue(() => runAndNote(userId, reason));
      inFlight.set(userId, queued);
      return await queued;
    } catch (error) {
      ops.log('Schichtprüfung nicht gestartet', textOf(error));
      return 'failed';
    }
  };

  return {
    /** Never rejects. */
    ensureShiftAfterLogin,

    /** The service starts the shift of whoever opens the register; this takes it over. */
    loadAfterRegisterOpen: (): Promise<StaffShift | null> => {
      settle();
      const userId = signedInId();
      return queue(async () => {
        if (!userId || signedInId() !== userId) return null;
        const shift = await ops.fetchCurrentShift();
        if (signedInId() !== userId) return null;
        ops.adoptShift(shift);
        if (shift) last = { userId, at: ops.now(), outcome: 'already_open' };
        return shift;
      }).catch((error) => {
        ops.log('Schicht nach «Kasse öffnen» nicht lesbar', textOf(error));
        return null;
      });
    },

    /** The register was locked, unlocked or opened: whoever waits for that gets another run soon. */
    onRegisterChanged: () => {
      try {
        if (!pendingUserId) return;
        if (signedInId() !== pendingUserId) settle();
        else if (!ops.getKnownStatus().known) return;
        else if (isKnownClosed() || isBeingOpened()) cancelGrace();
        else
          stopGrace ??= ops.after(limits.reopenGraceMs, () => {
            stopGrace = null;
            if (pendingUserId) void ensureShiftAfterLogin('register-changed');
          });
      } catch (error) {
        ops.log('Kassen-Status-Änderung nicht ausgewertet', textOf(error));
      }
    },

    /** Runs that wait already end by themselves once their person has left. */
    reset: () => {
      settle();
      last = null;
    },

    inspect: () => ({ pendingUserId, inFlight: [...inFlight.keys()], isGraceArmed: stopGrace !== null }),
  };
}
