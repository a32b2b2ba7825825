/*
 * Checks how a lock is read from a features answer, what it does to providers and preferences, and
 * how the store keeps it for one location. The difference between null, which lifts a lock, and
 * undefined, which leaves it as it was, runs through the cases.
 */
import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { effectiveProviderPref, filterVisibleProviders, parseCardProviderLock } from './cardProviderLock.ts';
import { selectCardProviderLock, useCardProviderLockStore } from './cardProviderLockStore.ts';

test.for([
  [{ cardProviderLock: ' nexi ' }, 'NEXI'],
  [{ cardProviderLock: null }, null],
  [{ cardProviderLock: 'SUMUP' }, undefined],
  [{ cardProviderLock: 1 }, undefined],
  [{}, undefined],
  [null, undefined],
])('%j says %s', ([features, lock]) => expect(parseCardProviderLock(features)).toBe(lock));

test('the lock leaves the Nexi terminal alone, and asks instead of another preference', () => {
  expect(filterVisibleProviders('NEXI', ['WORLDLINE', 'ASK', 'NEXI'])).toEqual(['NEXI']);
  expect([effectiveProviderPref('NEXI', 'SUMUP'), effectiveProviderPref('NEXI', 'NEXI')]).toEqual(['ASK', 'NEXI']);
  expect(effectiveProviderPref(null, 'SUMUP')).toBe('SUMUP');
});

test('a location keeps its lock until the service lifts it, and lends it to no other', async ({ service: _ }) => {
  const { applyServer, restore } = useCardProviderLockStore.getState();
  const lockAt = (location: string) => selectCardProviderLock(useCardProviderLockStore.getState(), location);
  await applyServer({ cardProviderLock: 'NEXI' }, 'a');
  // Says nothing of the lock, so the store reads the remembered one back.
  await applyServer({}, 'a');
  expect([lockAt('a'), lockAt('b')]).toEqual(['NEXI', null]);
  // Only the state in memory moves to b; storage still holds the record of a for the next restore.
  await restore('b');
  expect(lockAt('b')).toBe(null);
  await restore('a');
  expect(lockAt('a')).toBe('NEXI');
  await applyServer({ cardProviderLock: null }, 'a');
  await restore('a');
  expect(lockAt('a')).toBe(null);
});
