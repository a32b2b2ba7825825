import { expect, test } from 'vitest';
import {
  type CallPhase,
  callClock,
  callPhase,
  mustHangUp,
  showNoSoundHint,
  startBlockedKey,
  voiceErrorKey,
} from './callRules.ts';

test.each([
  [-5000, '0:00'],
  [59_999, '0:59'],
  [61_000, '1:01'],
  [900_000, '15:00'],
  [3_700_000, '61:40'],
])('a clock of %i ms shows %s', (ms, shown) => expect(callClock(ms)).toBe(shown));

test.each<[CallPhase, Parameters<typeof callPhase>]>([
  ['error', ['connected', true, false, true, true]],
  ['error', ['error', false, true, false, false]],
  ['preparing', ['connected', false, true, true, false]],
  ['connecting', ['connecting', true, false, true, false]],
  ['speaking', ['connected', true, false, true, false]],
  ['listening', ['connected', false, false, true, false]],
  ['ended', ['disconnected', false, false, true, false]],
  ['idle', ['disconnected', false, false, false, false]],
])('the phase is "%s" for %j', (phase, from) => expect(callPhase(...from)).toBe(phase));

const open = { online: true, cardPaymentActive: false, nativeReady: true, hasMicrophone: true };
test.each([
  [{}, null],
  [{ hasMicrophone: undefined }, null],
  [{ online: false, cardPaymentActive: true, nativeReady: false, hasMicrophone: false }, 'tuvo_call_err_payment'],
  [{ online: false, nativeReady: false, hasMicrophone: false }, 'tuvo_call_err_not_available'],
  [{ online: false, hasMicrophone: false }, 'tuvo_call_err_no_mic'],
  [{ online: false }, 'tuvo_call_err_network'],
])('with %j a start is refused by %s', (gate, key) => expect(startBlockedKey({ ...open, ...gate })).toBe(key));

test.each([
  [429, undefined, false, 'tuvo_call_err_network'],
  [429, undefined, true, 'tuvo_call_err_rate_limited'],
  [403, 'rate_limited', true, 'tuvo_call_err_rate_limited'],
  [503, undefined, true, 'tuvo_call_err_not_available'],
  [404, undefined, true, 'tuvo_call_err_not_available'],
  [400, 'voice_not_configured', true, 'tuvo_call_err_not_available'],
  [502, 'voice_unavailable', true, 'tuvo_call_err_generic'],
  [500, undefined, true, 'tuvo_call_err_generic'],
])('%s with %s, answered: %s, reads %s', (status, code, isAnswered, key) =>
  expect(voiceErrorKey(status, code, isAnswered)).toBe(key),
);

test.each([
  [null, { userId: 'a', locked: true }, true],
  [null, { userId: 'a', locked: false }, false],
  ['a', { userId: 'a', locked: false }, false],
  ['a', { userId: 'b', locked: false }, true],
  ['a', { userId: null, locked: false }, true],
])('a call that %s began, with %j there now, must end: %s', (userId, at, isOver) =>
  expect(mustHangUp(userId === null ? null : { userId, locked: false }, at)).toBe(isOver),
);

test('only who is silent for 12 seconds with an open microphone is told so', () => {
  const silent = { connectedMs: 12_000, heardSound: false, muted: false };
  const others = [{ connectedMs: 11_999 }, { heardSound: true }, { muted: true }];
  expect([silent, ...others.map((other) => ({ ...silent, ...other }))].map(showNoSoundHint)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});
