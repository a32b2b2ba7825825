import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiFailure } from '../../service/apiFailure.ts';
import { formatRemaining, requestKioskReleaseCode } from './kioskRelease.ts';

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

const answer = (status: number, data?: unknown) => ({ status, statusText: '', headers: {}, data });
const failed = { ok: false, reason: 'failed' };

test.each<[unknown, object]>([
  [
    { code: '0427', ttlSeconds: 120, expiresAt: '2030-01-01', createdByName: 'Sandra' },
    { ok: true, code: '0427', expiresAtMs: 121_000, createdByName: 'Sandra' },
  ],
  [
    { code: '0427', ttlSeconds: 0, expiresAt: '1970-01-01T00:01:00Z', createdByName: '' },
    { ok: true, code: '0427', expiresAtMs: 60_000, createdByName: null },
  ],
  [{ code: '0427' }, { ok: true, code: '0427', expiresAtMs: 181_000, createdByName: null }],
  [{ code: '427' }, failed],
  [{ code: '04271' }, failed],
  [{ code: '04a7' }, failed],
  [{ code: 1427 }, failed],
  [undefined, failed],
])('the answer %j gives %j', async (data, result) => {
  expect(
    await requestKioskReleaseCode(
      async () => answer(201, data),
      () => 1000,
    ),
  ).toEqual(result);
});

test.each([
  [undefined, undefined, 'offline'],
  [404, { error: 'not_found' }, 'unsupported'],
  [404, '<h1>Not found</h1>', 'failed'],
  [500, {}, 'failed'],
])('a failure with status %s and %j is "%s"', async (status, data, reason) => {
  const failure = new ApiFailure('no', status ? { response: answer(status, data) } : { code: 'ERR_NETWORK' });
  expect(await requestKioskReleaseCode(() => Promise.reject(failure))).toEqual({ ok: false, reason });
});

test('the remaining time is rounded up', () => {
  expect([-5, 0, 999, 60_000, 125_000, 600_000].map(formatRemaining)).toEqual([
    '0:00',
    '0:00',
    '0:01',
    '1:00',
    '2:05',
    '10:00',
  ]);
});
