import { expect, test } from 'vitest';
import { ApiFailure } from '../apiFailure.ts';
import { classifyReplayError, countedAttempts, isHeldForLocation, isTransientFailure } from './replayRules.ts';

const refused = (status: number, data: unknown = {}) =>
  new ApiFailure('refused', { response: { status, statusText: '', data, headers: {} } });
const unanswered = (code: string) => new ApiFailure('Network Error', { code });

const sale = { url: '/pos/orders', data: { payments: [{ amountCents: 500 }] } };
const printer = { url: '/pos/printers/1', data: {} };

test.each([
  ['no network', sale, unanswered('ERR_NETWORK'), 'retry', true],
  ['a time-out', sale, unanswered('ECONNABORTED'), 'retry', true],
  ['a busy service', printer, refused(429), 'retry', true],
  ['a gateway that did not get through', printer, refused(503), 'retry', false],
  ['a fault of the service', sale, refused(500), 'retry', false],
  ['an expired session', sale, refused(401, { error: 'token_expired' }), 'retry', true],
  ['an unexplained 401', printer, refused(401), 'retry', true],
  ['a 401 of its own kind', printer, refused(401, { error: 'pin_required' }), 'drop', false],
  ['a refused sale', sale, refused(409), 'park', false],
  ['a refused park', { url: '/pos/orders/save-ticket?x=1' }, refused(400), 'park', false],
  ['a refused printer', printer, refused(400), 'drop', false],
  ['a locked register', printer, refused(423), 'park', false],
  ['a refused table', { url: '/pos/tables/5/open' }, refused(404), 'drop', false],
  ['a path that only begins alike', { url: '/pos/ordersheet' }, refused(400), 'drop', false],
  ['money on any path', { url: '/pos/cashrecycler/inventory', data: { amountCents: 1 } }, refused(400), 'park', false],
  ['a tip alone', { url: '/pos/x', data: { payments: [{ tipCents: 1 }] } }, refused(400), 'park', false],
  ['an amount of nothing', { url: '/pos/x', data: { amountCents: 0 } }, refused(400), 'drop', false],
])('%s', (_name, entry, failure, verdict, transient) => {
  expect(classifyReplayError(entry, failure)).toBe(verdict);
  expect(isTransientFailure(failure)).toBe(transient);
});

test('tries that were nobody’s fault do not count', () => {
  expect(countedAttempts({ attempts: 9, transientAttempts: 2 })).toBe(7);
  expect(countedAttempts({ attempts: 1, transientAttempts: 2 })).toBe(0);
});

test('an entry waits for its own location', () => {
  expect(isHeldForLocation({ queuedLocationId: 'a' }, 'a')).toBe(false);
  expect(isHeldForLocation({ queuedLocationId: 'a' }, 'b')).toBe(true);
  expect(isHeldForLocation({ queuedLocationId: 'a' }, undefined)).toBe(true);
  expect(isHeldForLocation({}, 'b')).toBe(false);
});
