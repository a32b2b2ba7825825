import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createHostFunctions } from './functions.ts';
import type { HostEvents } from './wire.ts';

test('a long text never takes the room that the next sales need', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  const { functions, close } = createHostFunctions(folder, { networkChanged: () => {} } as unknown as HostEvents);
  await functions.writeBlob('menu', new Blob(['Kaffee']));
  const longerThanTheDisk = Object.defineProperty(new Blob(['Tee']), 'size', { value: 2 ** 60 });
  await expect(functions.writeBlob('menu', longerThanTheDisk)).rejects.toThrow('No room');
  expect(await functions.read('menu')).toBe('Kaffee');
  await close();
  await rm(folder, { recursive: true, maxRetries: 5 });
});
