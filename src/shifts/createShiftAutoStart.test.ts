import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createShiftAutoStart } from './createShiftAutoStart.ts';
import type { StaffShift } from './shiftRecords.ts';

const MINUTE = 60_000;

/** A register at which Sandra stands, and the service with her shift. */
function register() {
  const world = {
    userId: 'sandra' as string | null,
    busy: false,
    openScreenVisible: false,
    status: { known: true, locked: false, lockReason: null as string | null },
    statusFails: false,
    open: null as StaffShift | null,
    held: null as StaffShift | null,
    log: [] as string[],
  };
  const watchers = new Set<() => void>();
  const answer = <Value>(value: () => Value) => new Promise<void>((resolve) => setTimeout(resolve, 100)).then(value);
  const autoStart = createShiftAutoStart({
    getSession: () => ({ userId: world.userId, signedIn: world.userId !== null }),
    fetchRegisterStatus: () =>
      answer(() => {
        if (world.statusFails) throw new Error('offline');
        return world.status;
      }),
    getKnownStatus: () => world.status,
    getRegisterFlags: () => ({ openScreenVisible: world.openScreenVisible, openInFlight: false }),
    fetchCurrentShift: () => answer(() => world.open),
    startShift: () =>
      answer(() => {
        world.open = { id: `shift of ${world.userId}`, staffId: world.userId };
        return { shift: world.open, isNew: true };
      }),
    getStoredShift: () => world.held,
    adoptShift: (shift) => {
      world.held = shift;
    },
    isSaleBusy: () => world.busy,
    onSaleStateChange: (callback) => {
      watchers.add(callback);
      return () => void watchers.delete(callback);
    },
    now: Date.now,
    after: (ms, run) => {
      const timer = setTimeout(run, ms);
      return () => clearTimeout(timer);
    },
    log: (message) => void world.log.push(message),
  });
  const ensure = async (reason: string, wait = 1000) => {
    const outcome = autoStart.ensureShiftAfterLogin(reason);
    await vi.advanceTimersByTimeAsync(wait);
    return outcome;
  };
  return { world, autoStart, ensure, tellSaleChanged: () => watchers.forEach((watcher) => void watcher()) };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a sign-in starts one shift, and asks again only when it has been forgotten', async () => {
  const { world, autoStart, ensure } = register();
  const joined = autoStart.ensureShiftAfterLogin('pin');
  expect([await ensure('lock-takeover'), await joined]).toEqual(['started', 'started']);
  expect(world.log).toEqual(['Schicht nach Anmeldung (pin): started']);
  expect(await ensure('login')).toBe('skipped_recent');
  autoStart.reset();
  expect(await ensure('login')).toBe('already_open');
  world.userId = null;
  expect(await ensure('login')).toBe('skipped_not_logged_in');
});

test('it waits for the guest who pays, also at a terminal that says nothing when it is done', async () => {
  const { world, autoStart, ensure, tellSaleChanged } = register();
  world.busy = true;
  const waiting = autoStart.ensureShiftAfterLogin('pin');
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(world.open).toBeNull();
  world.busy = false;
  tellSaleChanged();
  await vi.advanceTimersByTimeAsync(1000);
  expect(await waiting).toBe('started');

  autoStart.reset();
  world.busy = true;
  expect(await ensure('pin', 11 * MINUTE)).toBe('deferred_payment');
});

test.each([
  ['closed for the day', 'blocked_day_close', { status: { known: true, locked: true, lockReason: 'DAY_CLOSE' } }],
  ['about to be opened', 'blocked_register_open', { openScreenVisible: true }],
  ['out of reach', 'blocked_status_unknown', { statusFails: true }],
])('no shift starts while the register is %s; it follows 4 seconds after', async (_case, outcome, change) => {
  const { world, autoStart, ensure } = register();
  const before = { ...world };
  Object.assign(world, change, { held: { id: 'old', staffId: 'luca' } });
  expect(await ensure('pin')).toBe(outcome);
  expect(world.held).toBeNull();
  const { userId, status, statusFails, openScreenVisible } = before;
  Object.assign(world, { userId, status, statusFails, openScreenVisible });
  autoStart.onRegisterChanged();
  await vi.advanceTimersByTimeAsync(3900);
  expect(world.open).toBeNull();
  await vi.advanceTimersByTimeAsync(1000);
  expect(world.held).toMatchObject({ staffId: 'sandra' });
});

test.each([50, 150, 250])('who leaves after %s ms leaves no shift to the next person', async (wait) => {
  const { world, autoStart } = register();
  const run = autoStart.ensureShiftAfterLogin('pin');
  await vi.advanceTimersByTimeAsync(wait);
  world.userId = 'luca';
  await vi.advanceTimersByTimeAsync(1000);
  expect(await run).toBe('superseded');
  expect(world.held).toBeNull();
  expect(autoStart.inspect()).toEqual({ pendingUserId: null, inFlight: [], isGraceArmed: false });
});
