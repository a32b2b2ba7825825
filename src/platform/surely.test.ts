/*
 * Counts how often `insist` calls a write that throws a given error a set number of times, on a
 * clock 20 times as fast.
 */
import { expect, test } from 'vitest';
import { quickClock } from '../../fixtures/quickClock.ts';
import { setClock } from './clock.ts';
import { insist } from './surely.ts';

test('a write is repeated while the host is away for a moment; a disk that is full is asked once', async () => {
  setClock(quickClock(20));
  const failing = async (error: Error, times: number) => {
    let tries = 0;
    const write = async () => {
      tries += 1;
      if (tries <= times) throw error;
    };
    const isWritten = await insist(write).then(
      () => true,
      () => false,
    );
    return [isWritten, tries];
  };
  const hostLost = Object.assign(new Error('host lost'), { name: 'HostLost' });
  // Calls one and two throw, the third succeeds: two pauses of 50 ms stay far below the limit of
  // 1000.
  expect(await failing(hostLost, 2)).toEqual([true, 3]);
  expect(await failing(new Error('Commit failed'), 2)).toEqual([false, 1]);
});
