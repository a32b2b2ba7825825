/*
 * Tests the upload rules on their own first, then whole upload runs. The rule tests pass in sizes,
 * times and marks directly. The run tests use a fake terminal module, whose files come from
 * `current` and `archive`, and a test service that can be told to refuse requests.
 */
import { afterEach, beforeEach, expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { type TimArchivedLogFile, type TimLogFile, worldlineTim } from '../../platform/modules/worldlineTim.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { decideTimLogUpload, pickArchivedTimLogs, timLogFilePrefix, timLogUploadTimeoutMs } from './timLogRules.ts';
import { uploadArchivedTimLogs, uploadChangedTimLogs } from './timLogs.ts';

const HOUR = 3_600_000;
const file = (fields: Partial<TimLogFile> = {}): TimLogFile => ({
  filename: 'TimApi-20260305.log',
  size: 100,
  modifiedAt: 5,
  ...fields,
});

/**
 * The default time equals that of the failure entry used below; the two count as the same version
 * only if size and time both match.
 */
const archived = (name: string, size: number, modifiedAt = 1): TimArchivedLogFile => ({
  filename: `TimApi-${name}.log`,
  archive: 'logs.zip',
  size,
  modifiedAt,
});

// 51,200 bytes add one second to the basic 15; one byte more is rounded up to two. 768,001 bytes
// come to 31 seconds, just over the limit at start. 20 MiB would need 425 seconds and is cut to
// 180.
test.for([
  [Number.NaN, 15_000],
  [51_200, 16_000],
  [51_201, 17_000],
  [768_001, 31_000],
  [20 * 1024 * 1024, 180_000],
])('%s bytes may take %s ms', ([size = 0, limit]) => expect(timLogUploadTimeoutMs(size)).toBe(limit));

// The present is hour 10 and a failure holds for six hours: one at hour 9 still counts, one at
// hour 3 is seven hours old and does not.
test.for([
  ['was sent as it is', { mark: { ...file(), uploadedAt: 0 } }, 'skip'],
  ['failed an hour ago', { fail: { ...file(), failedAt: 9 * HOUR } }, 'wait'],
  ['failed long ago', { fail: { ...file(), failedAt: 3 * HOUR } }, 'upload'],
  ['failed in the future, by a wrong clock', { fail: { ...file(), failedAt: 11 * HOUR } }, 'upload'],
  ['has grown since it failed', { fail: { ...file({ size: 50 }), failedAt: 9 * HOUR } }, 'upload'],
  ['still grows', { mark: { ...file({ size: 50 }), uploadedAt: 9 * HOUR }, isNewest: true }, 'throttle'],
  ['has grown', { mark: { ...file({ size: 50 }), uploadedAt: 9 * HOUR } }, 'upload'],
  ['is wanted again', { mark: { ...file(), uploadedAt: 0 }, force: true }, 'upload'],
] as const)('a file that %s', ([, known, decision]) =>
  expect(decideTimLogUpload({ file: file(), isNewest: false, now: 10 * HOUR, ...known })).toBe(decision),
);

test('of the archive, the service gets what it lacks of the terminal’s own logs', () => {
  // A prefix needs a dash and eight digits before the ending, so an undated name gives null.
  expect(['TimApi-x-20260305.log', 'TimApi.log', 'other-20260305.log'].map(timLogFilePrefix)).toEqual([
    'TimApi-x-',
    null,
    null,
  ]);
  // 20260301 is listed twice and the larger copy wins. 20260302 is at the service in full,
  // 20260303 failed an hour ago, and the last entry belongs to another series. The picks come
  // sorted by name, although 20260304 is listed first.
  const { pick, waiting } = pickArchivedTimLogs({
    entries: [
      archived('20260304', 9),
      archived('20260301', 5),
      archived('20260301', 7),
      archived('20260302', 5),
      archived('20260303', 5),
      { ...archived('1', 5), filename: 'other-20260301.log' },
    ],
    server: new Map([['TimApi-20260302.log', 5]]),
    prefixes: ['TimApi-'],
    fails: { 'TimApi-20260303.log': { size: 5, modifiedAt: 1, failedAt: 9 * HOUR } },
    now: 10 * HOUR,
  });
  expect(pick.map(({ filename, size }) => `${filename} ${size}`)).toEqual([
    'TimApi-20260301.log 7',
    'TimApi-20260304.log 9',
  ]);
  expect(waiting).toEqual(['TimApi-20260303.log']);
});

/** What the terminal's kit has on disk. */
let current: TimLogFile[];
let archive: TimArchivedLogFile[];

beforeEach(() => {
  // The second file has the later time, 5 against 1, and so counts as the newest.
  current = [file({ filename: 'TimApi-20260304.log', modifiedAt: 1 }), file()];
  archive = [];
  worldlineTim.register({
    listLogFiles: async () => current,
    readLogFileNamed: async (filename: string) => ({ filename, content: `of ${filename}` }),
    listArchivedLogFiles: async () => archive,
    readArchivedLogFile: async (_archive: string, filename: string) => ({ content: `old ${filename}` }),
  } as never);
});
afterEach(() => {
  worldlineTim.register(undefined);
  setClock();
});

test('logs go to the service once, and a card payment goes first', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  // One refusal hits the first file; the second must still go out in the same run.
  shop.failures = [{ kind: 'refuse', path: 'tim-logs', times: 1 }];
  const first = await uploadChangedTimLogs('pos:1');
  expect(first).toMatchObject({ failed: ['TimApi-20260304.log'], uploaded: ['TimApi-20260305.log'] });
  // Nothing is sent here: the failed file waits, and the other is unchanged since its upload.
  expect(await uploadChangedTimLogs('pos:1')).toMatchObject({ waiting: ['TimApi-20260304.log'], skipped: 1 });
  const lines: string[] = [];
  // `force` overrides both the wait and the mark. 100 bytes round to 0 KB.
  await uploadChangedTimLogs('pos:1', { force: true, log: (line) => lines.push(line) });
  expect(lines).toEqual(['hochgeladen: TimApi-20260304.log (0 KB)', 'hochgeladen: TimApi-20260305.log (0 KB)']);
  // Three sends have succeeded by now, but under two names.
  expect(shop.terminalLogs).toHaveLength(2);
  expect(await uploadChangedTimLogs('pos:1', { force: true, shouldStop: () => true })).toMatchObject({ stopped: true });
});

test('earlier days are sent a few at a time', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  // Five files against a limit of three per run leave two. 20260227 is listed last but sorts
  // first, so it is among those sent.
  archive = ['20260301', '20260302', '20260303', '20260228', '20260227'].map((day) => archived(day, 5));
  expect(await uploadArchivedTimLogs('pos:1')).toMatchObject({ archived: 5, missing: 5, remaining: 2, failed: [] });
  expect(shop.terminalLogs.map(({ filename }) => filename)).toContain('TimApi-20260227.log');
  // Without the service's list nobody knows what is missing, so nothing may be sent.
  shop.failures = [{ kind: 'refuse', path: 'status' }];
  expect(await uploadArchivedTimLogs('pos:1')).toMatchObject({ serverUnavailable: true, uploaded: [] });
});
