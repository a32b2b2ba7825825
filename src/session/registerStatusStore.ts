import { create } from 'zustand';
import { forwardNow } from '../platform/clock.ts';
import { fieldsOf, filledText } from '../platform/outsideData.ts';
import { storedMarker } from '../platform/storedValues.ts';
import { type ApiOptions, api } from '../service/api.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { isOpeningWaiting } from '../service/queue/registerOpening.ts';

export interface RegisterLock {
  locked: boolean;
  /** "DAY_CLOSE" after a day close, or what else the service says; null while unlocked. */
  lockReason: string | null;
  /** From when a day-close lock may be opened again, in UTC with milliseconds, so that two compare as texts. */
  reopenAllowedAt: string | null;
}

export interface RegisterStatus extends RegisterLock {
  /** While false nothing was learned yet, whatever `locked` says. */
  known: boolean;
  /** A request that opens the register is running on this device. */
  openInFlight: boolean;
  /** The screens that show the open-register form: "pos-screen", "day-close". */
  openScreens: Readonly<Record<string, true>>;
  /** When the register itself last changed the lock. What was asked before that is old. */
  authoritativeAt: number;

  /** Takes a status answer, unless it was asked for (`requestedAt`) before the register itself changed the lock. */
  applyStatus: (body: unknown, requestedAt?: number) => boolean;
  /** Takes what the service answered to a change of the lock. */
  applyAuthoritative: (lock: { locked: boolean; lockReason?: string | null; reopenAllowedAt?: unknown }) => void;
  applyDayClosed: (reopenAllowedAt: unknown) => void;
  /** Asks the service; rejects when the request fails. */
  refresh: (timeoutMs?: number) => Promise<RegisterLock>;
  /** The same for those who can go on without: it rejects at once while the service is out of reach. */
  check: (timeoutMs?: number) => Promise<RegisterLock>;
  setOpenScreenVisible: (screen: string, visible: boolean) => void;
  beginOpen: () => void;
  finishOpen: (success: boolean) => void;
  /** At start: a day that was closed is still closed. */
  restore: () => Promise<void>;
  /** Forgets all but a closed day. */
  reset: () => void;
}

const unlocked: RegisterLock = { locked: false, lockReason: null, reopenAllowedAt: null };
const unknown = { ...unlocked, known: false, openInFlight: false, openScreens: {}, authoritativeAt: 0 };

export function normalizeReopenAllowedAt(value: unknown): string | null {
  const time = Date.parse(filledText(value) ?? '');
  return Number.isNaN(time) ? null : new Date(time).toISOString();
}

export const isDayCloseLock = ({ locked, lockReason }: Pick<RegisterLock, 'locked' | 'lockReason'>): boolean =>
  locked && lockReason === 'DAY_CLOSE';

/** Whether the register is opened with its cash. One that was locked for a while, perhaps by another device, goes on by itself. */
export const waitsForOpeningCash = ({ locked, lockReason }: Pick<RegisterLock, 'locked' | 'lockReason'>): boolean =>
  locked && (lockReason ?? 'DAY_CLOSE') === 'DAY_CLOSE';

export function parseRegisterStatus(body: unknown): RegisterLock {
  const status = fieldsOf(body);
  const locked = (status.registerLocked ?? status.locked) === true;
  const lockReason = locked ? filledText(status.lockReason) : null;
  return {
    locked,
    lockReason,
    reopenAllowedAt: lockReason === 'DAY_CLOSE' ? normalizeReopenAllowedAt(status.reopenAllowedAt) : null,
  };
}

/** Reads the answer of the unlock request; `known` is false when it does not say how the register stands. */
export function readUnlockResponse(body: unknown): {
  known: boolean;
  locked: boolean;
  lockReason: string | null;
  requiresOpen: boolean;
} {
  const answer = fieldsOf(body);
  const requiresOpen = answer.requiresOpen === true;
  if (!requiresOpen && answer.locked !== true)
    return { known: answer.locked === false, locked: false, lockReason: null, requiresOpen: false };
  const lockReason = filledText(answer.lockReason) ?? (requiresOpen ? 'DAY_CLOSE' : null);
  return { known: true, locked: true, lockReason, requiresOpen: requiresOpen || lockReason === 'DAY_CLOSE' };
}

/** The service does not know yet that the next day has begun here. */
const isOpenedHere = (lock: Pick<RegisterLock, 'locked' | 'lockReason'>): boolean =>
  isDayCloseLock(lock) && isOpeningWaiting();

/** The lock of a closed day. Without the service nobody else would know of it, and staff would sell before they have counted. */
const closedDay = storedMarker('pos_closed_day_v1', (stored) => {
  const lock = parseRegisterStatus(stored);
  return isDayCloseLock(lock) ? lock : undefined;
});

/** How the service's lock of this register stands. Lasts through sign-ins and locks. */
export const useRegisterStatusStore = create<RegisterStatus>((set, get) => {
  async function ask(options: ApiOptions): Promise<RegisterLock> {
    const requestedAt = forwardNow();
    const { data } = await api.get('/pos/register/status', options);
    // An opening of an earlier run may wait there.
    await useOfflineQueueStore.getState().load();
    if (get().applyStatus(data, requestedAt)) return parseRegisterStatus(data);
    const { locked, lockReason, reopenAllowedAt } = get();
    return { locked, lockReason, reopenAllowedAt };
  }
  const within = (timeoutMs = 0): ApiOptions => (timeoutMs > 0 ? { timeout: timeoutMs } : {});

  return {
    ...unknown,
    applyStatus: (body, requestedAt) => {
      const held = get();
      if (requestedAt !== undefined && requestedAt < held.authoritativeAt) return false;
      const status = parseRegisterStatus(body);
      if (isOpenedHere(status)) return false;
      const same =
        held.known &&
        held.locked === status.locked &&
        held.lockReason === status.lockReason &&
        held.reopenAllowedAt === status.reopenAllowedAt;
      if (!same) set({ known: true, ...status });
      return true;
    },
    applyAuthoritative: ({ locked, lockReason, ...given }) => {
      const lock = { locked, lockReason: (locked && lockReason) || null };
      if (isOpenedHere(lock)) return;
      set((held) => {
        const reopenAllowedAt =
          'reopenAllowedAt' in given ? normalizeReopenAllowedAt(given.reopenAllowedAt) : held.reopenAllowedAt;
        return {
          known: true,
          ...lock,
          reopenAllowedAt: isDayCloseLock(lock) ? reopenAllowedAt : null,
          authoritativeAt: forwardNow(),
        };
      });
    },
    applyDayClosed: (reopenAllowedAt) =>
      get().applyAuthoritative({ locked: true, lockReason: 'DAY_CLOSE', reopenAllowedAt }),
    refresh: (timeoutMs) => ask(within(timeoutMs)),
    check: (timeoutMs) => ask({ ...within(timeoutMs), onlyChecks: true }),
    setOpenScreenVisible: (screen, visible) => {
      const { openScreens } = get();
      if (visible === Object.hasOwn(openScreens, screen)) return;
      const { [screen]: _hidden, ...others } = openScreens;
      set({ openScreens: visible ? { ...others, [screen]: true } : others });
    },
    beginOpen: () => {
      if (!get().openInFlight) set({ openInFlight: true });
    },
    finishOpen: (success) => {
      if (success) set({ openInFlight: false, known: true, ...unlocked, authoritativeAt: forwardNow() });
      else if (get().openInFlight) set({ openInFlight: false });
    },
    restore: async () => {
      const closed = await closedDay.read().catch(() => null);
      // The next day may have been opened right before the register ended.
      await useOfflineQueueStore.getState().load();
      if (closed && !get().known) get().applyStatus(closed);
    },
    reset: () => {
      const { locked, lockReason, reopenAllowedAt } = get();
      const closed = { known: true, locked, lockReason, reopenAllowedAt };
      set({ ...unknown, ...(isDayCloseLock(closed) && closed) });
    },
  };
});

useRegisterStatusStore.subscribe((now, before) => {
  const { known, locked, lockReason, reopenAllowedAt } = now;
  const isNews =
    known !== before.known ||
    isDayCloseLock(now) !== isDayCloseLock(before) ||
    reopenAllowedAt !== before.reopenAllowedAt;
  if (known && isNews)
    void closedDay.change(() => (isDayCloseLock(now) ? { locked, lockReason, reopenAllowedAt } : null));
});

export const isOpenScreenVisible = (): boolean => Object.keys(useRegisterStatusStore.getState().openScreens).length > 0;
