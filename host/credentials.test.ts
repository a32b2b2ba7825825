/*
 * Checks that a second instance reads from disk what the first one wrote, and that the file's mode
 * shuts other accounts out.
 */
import { mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createCredentialFile } from './credentials.ts';

test('secrets outlast a restart, and nobody else may read them', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  const path = join(folder, 'credentials.json');
  const { write } = createCredentialFile(path);
  // Started together, the writes still take turns in the order of the calls: "b" replaces "a", and
  // no key is lost to another's write.
  await Promise.all([write('auth_token', 'a'), write('auth_token', 'b'), write('recycler', 'c'), write('gone', 'd')]);
  await write('gone', null);
  const { read } = createCredentialFile(path);
  expect([await read('auth_token'), await read('recycler'), await read('gone')]).toEqual(['b', 'c', null]);
  if (process.platform !== 'win32') expect((await stat(path)).mode & 0o777).toBe(0o600);
  await rm(folder, { recursive: true });
});
