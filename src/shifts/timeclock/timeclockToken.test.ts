/*
 * Follows the time clock code against the fixture service through three rounds: a normal answer, a
 * connection that fails once, and a 404. The rounds share one list of codes, so each checks what
 * it adds to the reports before it.
 */
import { expect } from 'vitest';
import { until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { sleep } from '../../platform/clock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { followTimeclockToken } from './timeclockToken.ts';

test('the code follows the service, and ends where that has no time clock', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const codes: (string | null)[] = [];
  const stop = followTimeclockToken((code) => codes.push(code));
  await until(() => expect(codes).toEqual([expect.stringContaining('timeclock')]));
  stop();

  shop.failures = [{ kind: 'unreachable', path: '/timeclock', times: 1 }];
  const stopAgain = followTimeclockToken((code) => codes.push(code));
  await sleep(500);
  expect(codes).toHaveLength(1);
  stopAgain();

  shop.failures = [{ kind: 'refuse', path: '/timeclock', status: 404 }];
  followTimeclockToken((code) => codes.push(code));
  await until(() => expect(codes.at(-1)).toBeNull());
  const asked = shop.requests.length;
  // Longer than the 5000 ms between two questions, so a timer left running would have raised the
  // count.
  await sleep(5500);
  expect(shop.requests).toHaveLength(asked);
}, 30_000);
