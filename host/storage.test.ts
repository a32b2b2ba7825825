/*
 * Runs the storage against a real database in a temporary folder that the tests share. A test
 * opens the storage itself and closes it again, so what a second opening reads has come through
 * the files. The last two both use the key 'kept', each after writing its own value.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openStorage } from './storage.ts';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'register-'));
});
afterAll(() => rm(folder, { recursive: true }));

test('several keys change in one step and are there after a restart', async () => {
  const before = openStorage(folder);
  await before.write({ 'queue-1': 'Kaffee', 'queue-2': '', other: 'ä€🥐' });
  await before.write({ 'queue-1': null, 'queue-3': 'Zopf' });
  await before.close();

  const after = openStorage(folder);
  // An empty text is a value and stays; null removes, as it did with 'queue-1'.
  expect(await after.readAll('queue-')).toEqual({ 'queue-2': '', 'queue-3': 'Zopf' });
  expect([await after.read('other'), await after.read('queue-1')]).toEqual(['ä€🥐', null]);
  await after.close();
});

test('a step that cannot be written whole leaves everything as it was', async () => {
  const storage = openStorage(folder);
  await storage.write({ kept: 'old' });
  // The database refuses a key this long, which has to undo the change of 'kept' in the same step.
  await expect(storage.write({ kept: 'new', ['k'.repeat(5000)]: 'too long' })).rejects.toThrow();
  expect(await storage.read('kept')).toBe('old');
  await storage.close();
});

test('a read that comes while the storage closes is refused, and breaks nothing afterwards', async () => {
  const storage = openStorage(folder);
  await storage.read('kept');
  const written = storage.write({ kept: 'last' });
  // Not awaited, so that the read below meets a storage that already refuses but has not finished
  // closing.
  const closed = storage.close();
  await expect(storage.read('kept')).rejects.toThrow('closed');
  await Promise.all([written, closed]);
  // What the database does about its last read comes a moment later.
  await new Promise((resolve) => setTimeout(resolve, 50));

  const after = openStorage(folder);
  expect(await after.read('kept')).toBe('last');
  await after.close();
});
