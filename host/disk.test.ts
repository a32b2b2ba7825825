import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { createDiskWatch } from './disk.ts';

test('a disk that refuses writes is told of once, and again when it takes them', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  const report = vi.fn();
  const disk = createDiskWatch(folder, report, 50);
  const fail = () => expect(disk.watched(Promise.reject(new Error('Commit failed')))).rejects.toThrow('Commit failed');

  await mkdir(join(folder, 'disk-sample')); // where no file can be written
  await Promise.all([fail(), fail()]);
  await expect.poll(() => report.mock.calls).toEqual([['failing']]);
  await rm(join(folder, 'disk-sample'), { recursive: true });
  await expect.poll(() => report.mock.calls).toEqual([['failing'], ['working']]);

  // A write may also fail for a reason of its own.
  await fail();
  await sleep(100);
  expect(report).toHaveBeenCalledTimes(2);
  disk.stop();
  await rm(folder, { recursive: true, maxRetries: 5 });
});
