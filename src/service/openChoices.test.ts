import { afterEach, expect, test } from 'vitest';
import { quickClock } from '../../fixtures/quickClock.ts';
import { setClock } from '../platform/clock.ts';
import { noAnswer } from './apiFailure.ts';
import { answerOrFound } from './openChoices.ts';

afterEach(() => setClock());

test('on a silent line nobody waits long to hear what became of a lost answer', async () => {
  setClock(quickClock(100));
  const lost = noAnswer();
  const silence = () => new Promise<never>(() => {});
  await expect(answerOrFound(Promise.reject(lost), silence)).rejects.toBe(lost);
  expect(await answerOrFound(Promise.reject(lost), async () => 'done')).toBe('done');
});
