import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createAcceptedSecrets } from './acceptedSecrets.ts';

test('what the service accepted last unlocks, five wrong tries wait a minute, and a new start gives no more', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  const path = join(folder, 'accepted.json');
  await writeFile(path, ''); // a worn-out card may spoil it
  let time = 0;
  const nextHost = () => createAcceptedSecrets(path, () => time);
  let host = nextHost();
  await host.keep('sandra', 'pin', '1111');
  await host.keep('sandra', 'password', 'gipfeli');
  expect(await readFile(path, 'utf8')).not.toMatch(/1111"|gipfeli/);

  host = nextHost();
  const pin = (typed: string) => host.check('sandra', 'pin', typed);
  expect(await Promise.all([pin('1111'), host.check('sandra', 'password', 'gipfeli')])).toEqual(['right', 'right']);
  expect([await host.check('noah', 'pin', '1111'), await pin('gipfeli')]).toEqual(['unknown', 'wrong']);

  // Nobody gets around the count by trying all at once, nor by ending the host.
  expect(await Promise.all(['1', '2', '3', '4', '1111'].map(pin))).toEqual([
    'wrong',
    'wrong',
    'wrong',
    'wrong',
    'wait',
  ]);
  host = nextHost();
  expect(await pin('1111')).toBe('wait');
  time += 59_999;
  expect(await pin('1111')).toBe('wait');
  time += 1;
  expect([await pin('2222'), await pin('1111')]).toEqual(['wrong', 'right']);

  await host.keep('noah', 'pin', '2222');
  expect([await pin('1111'), await host.check('noah', 'pin', '2222')]).toEqual(['unknown', 'right']);
  await host.forget();
  expect(await nextHost().check('noah', 'pin', '2222')).toBe('unknown');
  await rm(folder, { recursive: true });
});
