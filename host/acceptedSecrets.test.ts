/*
 * Checks how secrets that the service accepted are judged later without it, with clocks moved by
 * hand instead of waiting. One test follows the count of wrong tries through a wait and a new
 * start, the other what gets dropped. Each expectation builds on the count and the time left by
 * those before it, so their order matters.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createAcceptedSecrets } from './acceptedSecrets.ts';

const RIGHT = { account: '{"name":"Sandra"}' };
const DAY_MS = 24 * 60 * 60_000;

const spoilt = async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  const path = join(folder, 'accepted.json');
  await writeFile(path, ''); // a worn-out card may spoil it
  return { path, remove: () => rm(folder, { recursive: true }) };
};

test('what the service accepted lets in, five wrong tries wait a minute, and a new start gives no more', async () => {
  const { path, remove } = await spoilt();
  let time = 0;
  const nextHost = () => createAcceptedSecrets(path, () => time);
  let host = nextHost();
  await host.keep('sandra', 'pin', '1111', RIGHT.account);
  await host.keep('sandra', 'password', 'gipfeli', RIGHT.account);
  expect(await readFile(path, 'utf8')).not.toMatch(/1111"|gipfeli/);

  host = nextHost();
  const pin = (typed: string) => host.check('sandra', 'pin', typed);
  expect(await Promise.all([pin('1111'), host.check('sandra', 'password', 'gipfeli')])).toEqual([RIGHT, RIGHT]);
  // Nothing is kept for noah yet, so that try is not counted. The password typed as a PIN is the
  // first wrong one for sandra.
  expect([await host.check('noah', 'pin', '1111'), await pin('gipfeli')]).toEqual(['unknown', 'wrong']);

  // Nobody gets around the count by trying all at once, by ending the host, or with a PIN of their own.
  await host.keep('noah', 'pin', '2222', '{}');
  expect(await Promise.all(['1', '2', '3'].map(pin))).toEqual(['wrong', 'wrong', 'wrong']);
  expect(await host.check('noah', 'pin', '2222')).toEqual({ account: '{}' });
  // Four tries for sandra still stand here. "4" is the fifth and starts the minute, so even the
  // right PIN after it is not looked at.
  expect(await Promise.all(['4', '1111'].map(pin))).toEqual(['wrong', 'wait']);
  host = nextHost();
  // The new host finds five tries in the file and starts a full minute of its own, for everybody.
  expect([await pin('1111'), await host.check('noah', 'pin', '2222')]).toEqual(['wait', 'wait']);
  time += 59_999;
  expect(await pin('1111')).toBe('wait');
  time += 1;
  // At 60,000 the wait is over and the full list starts afresh: this wrong PIN counts as the
  // first, not the sixth.
  expect([await pin('2222'), await pin('1111')]).toEqual(['wrong', RIGHT]);
  await remove();
});

test('the last twenty people are kept for seven days, unless the service refuses what they type', async () => {
  const { path, remove } = await spoilt();
  let time = 0;
  const host = createAcceptedSecrets(path, undefined, () => time);
  // These are twenty-one people, one more than are kept, so "0" falls out.
  for (let id = 0; id <= 20; id += 1) await host.keep(`${id}`, 'pin', '1111', RIGHT.account);
  const tell = (id: string) => host.check(id, 'pin', '1111');
  expect([await tell('0'), await tell('1'), await tell('20')]).toEqual(['unknown', RIGHT, RIGHT]);

  await host.forget('1', 'pin', '1112');
  expect(await tell('1')).toEqual(RIGHT);
  await host.forget('1', 'pin', '1111');
  expect(await tell('1')).toBe('unknown');

  time += 7 * DAY_MS;
  // An age of exactly seven days still counts; one millisecond more does not.
  expect(await tell('20')).toEqual(RIGHT);
  time += 1;
  expect(await tell('20')).toBe('unknown');
  await remove();
});
