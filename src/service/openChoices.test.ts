import { afterEach, expect, vi } from 'vitest';
import { quickClock } from '../../fixtures/quickClock.ts';
import { test } from '../../fixtures/shop.ts';
import { setClock } from '../platform/clock.ts';
import { ApiFailure, noAnswer } from './apiFailure.ts';
import { answerOrFound, once, openWish } from './openChoices.ts';

afterEach(() => setClock());

test('on a silent line nobody waits long to hear what became of a lost answer', async () => {
  setClock(quickClock(100));
  const lost = noAnswer();
  const silence = () => new Promise<never>(() => {});
  await expect(answerOrFound(Promise.reject(lost), silence)).rejects.toBe(lost);
  expect(await answerOrFound(Promise.reject(lost), async () => 'done')).toBe('done');
});

const refusal = (status: number) =>
  new ApiFailure('', { response: { status, statusText: '', headers: {}, data: { error: `no_${status}` } } });
const fails = (error: Error) => async () => {
  throw error;
};

/** After a try without an answer: what the service shows, what it says to the next one, and what comes of it. */
test.for<
  [name: string, look: (() => Promise<string | null>) | undefined, said: Error, outcome: string, isOpen: boolean]
>([
  ['is there', async () => 'found', refusal(409), 'found', false],
  ['is not there, and refused', async () => null, refusal(409), 'no_409', false],
  ['is not there, and asked for by somebody who may not', async () => null, refusal(403), 'no_403', true],
  ['cannot be looked for', fails(refusal(403)), refusal(400), 'undefined', true],
  ['shows nowhere, and its key is known', undefined, refusal(409), 'Vielleicht ist das schon erledigt', true],
  ['shows nowhere, and is refused for itself', undefined, refusal(400), 'no_400', false],
])('what may be done, and %s', async ([, look, said, outcome, isOpen], { service: _ }) => {
  const ways = { ...(look && { look }) };
  await expect(once('gold', 1, { ...ways, send: fails(noAnswer()) })).rejects.toThrow();
  const answer = await once('gold', 1, { ...ways, send: fails(said) }).catch(
    ({ response }: ApiFailure) => `${(response?.data as { error: string } | undefined)?.error}`,
  );
  expect([answer, !!(await openWish('gold'))]).toEqual([expect.stringContaining(outcome), isOpen]);
});

test('who wants the same on another day wants something else', async ({ service: _ }) => {
  const keys: string[] = [];
  const send = async (headers: { 'Idempotency-Key': string }) => {
    keys.push(headers['Idempotency-Key']);
    throw noAnswer();
  };
  const ask = () => once('gold', 1, { send }).catch(() => {});
  await ask();
  await ask();
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 13 * 3_600_000);
  await ask();
  vi.restoreAllMocks();
  expect([keys[0] === keys[1], keys[1] === keys[2]]).toEqual([true, false]);
});
