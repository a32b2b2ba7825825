/*
 * Makes a new lock on the same file for each step, as a restarted host would, so what carries over
 * can only come from the disk.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createRegisterLock } from './registerLock.ts';

test('the lock outlives the host and not the device, and holds also when the disk takes nothing', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  const file = join(folder, 'locked');
  const failed = vi.fn();
  const nextHost = () => createRegisterLock(file, failed);
  await nextHost().setLocked(true);
  expect(await nextHost().isLocked()).toBe(true);
  await nextHost().setLocked(false);
  expect(await nextHost().isLocked()).toBe(false);
  // This text is no number, so comparing it as a time gives NaN, which is never below 60.
  await writeFile(file, 'another start of the device');
  expect(await nextHost().isLocked()).toBe(false);

  // A folder in the place of the temporary file makes writing fail, so the lock holds in memory
  // only.
  await mkdir(`${file}.new`);
  const host = nextHost();
  await host.setLocked(true);
  expect([await host.isLocked(), failed.mock.calls.length]).toEqual([true, 1]);
  await rm(folder, { recursive: true });
});
