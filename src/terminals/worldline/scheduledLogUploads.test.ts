/*
 * Checks when a scheduled run marks its day as done and when it leaves the day open. The two
 * upload functions are replaced by stubs that answer with what the shared `terminal` object holds.
 * A test sets an outcome there, plays the held timer by hand and reads the day mark back from
 * storage. `runs` counts the calls for changed logs, which shows whether a run got as far as
 * uploading.
 */
import { afterEach, expect, vi } from 'vitest';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { acquireTerminalLock } from '../terminalLock.ts';
import { scheduleTimLogUploads } from './scheduledLogUploads.ts';

/**
 * Serves as the answer of both upload functions, so it carries the fields that `uploadAll` reads
 * from either.
 */
const nothing = { uploaded: [], failed: [], waiting: [], postponed: [], remaining: 0, stopped: false };
const terminal = { changed: nothing, archived: nothing, runs: 0 };
vi.mock('./timTerminal.ts', () => ({ isTimAvailable: () => true }));
vi.mock('./timLogs.ts', () => ({
  timLogDeviceId: (ip: string) => ip,
  uploadChangedTimLogs: async () => {
    terminal.runs += 1;
    return terminal.changed;
  },
  uploadArchivedTimLogs: async () => terminal.archived,
}));

/** Opens a shell on a day; `runDue` plays its first run. */
function openOn(day: string) {
  // 22:30 in UTC, so the date is the same in both zones.
  const timers = holdTimers(() => Date.parse(`${day}T23:30:00+01:00`));
  const close = scheduleTimLogUploads();
  // The schedule sets its one-off timer before the hourly one. Calling it again stands for later
  // runs.
  const [first] = timers;
  return { runDue: async () => first?.run(), close, timers };
}

const markedDay = () => storage.get('last_tim_log_upload_date');

afterEach(() => {
  setClock();
  Object.assign(terminal, { changed: nothing, archived: nothing, runs: 0 });
});

test.for([
  ['a file failed', { changed: { ...nothing, uploaded: ['a.log'], failed: ['b.log'] } }],
  ['a file waits after a failure', { changed: { ...nothing, waiting: ['a.log'] } }],
  ['a large file was put off', { changed: { ...nothing, postponed: ['a.log'] } }],
  ['a payment stopped it', { changed: { ...nothing, stopped: true } }],
  ['an earlier day failed', { archived: { ...nothing, failed: ['a.log'] } }],
  ['earlier days remain', { archived: { ...nothing, remaining: 2 } }],
] as const)('the day stays open when %s, and the next run tries again', async ([, outcome], { service }) => {
  expect(service).toBeDefined();
  await storage.set('wordline_terminal_ip', '192.168.1.20');
  // Replaces one of the two answers; the other stays at `nothing`, so a single cause keeps the day
  // open.
  Object.assign(terminal, outcome);
  const { runDue } = openOn('2026-03-05');
  await runDue();
  expect(await markedDay()).toBeNull();

  Object.assign(terminal, { changed: nothing, archived: nothing });
  await runDue();
  expect(await markedDay()).toBe('2026-03-05');
  // The day is marked by now, so this third run must not reach the upload: `runs` stays at 2.
  await runDue();
  expect(terminal.runs).toBe(2);
});

test('nothing is sent during a card payment, or without a terminal', async ({ service }) => {
  expect(service).toBeDefined();
  const { runDue, close, timers } = openOn('2026-03-05');
  // No address is stored yet, so this run ends before the upload.
  await runDue();
  await storage.set('wordline_terminal_ip', '192.168.1.20');
  const release = acquireTerminalLock('worldline');
  await runDue();
  expect(terminal.runs).toBe(0);
  release();
  await runDue();
  expect(terminal.runs).toBe(1);
  close();
  expect(timers.size).toBe(0);
});
