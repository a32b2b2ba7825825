/*
 * Drives the stored list, table, marker and records against a host faked in memory, where `disk`
 * is the storage, `state` picks how it fails and `writes` logs the keys of each write that got
 * through. The three values are made once and outlive each test, so a change left unwritten would
 * reach the next one. Before each test the disk is filled anew, the values are read back from it
 * and the log is emptied. The clock runs 20 times as fast: a retry due after 2000 ms comes after
 * 100 real ones.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { quickClock } from '../../fixtures/quickClock.ts';
import type { HostFunctions } from '../../host/functions.ts';
import { setClock, sleep } from './clock.ts';
import { useHostFunctions } from './host.ts';
import { storedList, storedMarker, storedRecords, storedTable, writeWithChanges } from './storedValues.ts';

/**
 * The cast checks nothing: a 7 has no `trim` and throws, which the stored values treat like
 * undefined, as a record of no use.
 */
const readText = (value: unknown) => (value as string).trim() || undefined;
const pending = storedList('pending', readText);
const refused = storedTable('refused', readText);
const marker = storedMarker('marker', readText);

let disk: Map<string, string>;
/** "unsure": a write gets through, but its answer does not. */
let state: 'well' | 'unreadable' | 'full' | 'unsure';
const writes: string[][] = [];
beforeEach(async () => {
  setClock(quickClock(20));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  disk = new Map([
    ['pending', '["a","b"]'],
    ['refused', '{"x":"1"}'],
  ]);
  state = 'well';
  useHostFunctions({
    read: async (key) => {
      if (state === 'unreadable') throw new Error('disk');
      return disk.get(key) ?? null;
    },
    readAll: async (prefix) => Object.fromEntries([...disk].filter(([key]) => key.startsWith(prefix))),
    // "full" throws before the log and the disk are touched, "unsure" after both, so only the
    // latter leaves a trace.
    write: async (changes) => {
      if (state === 'full') throw new Error('disk');
      writes.push(Object.keys(changes));
      for (const [key, text] of Object.entries(changes)) text === null ? disk.delete(key) : disk.set(key, text);
      if (state === 'unsure') throw new Error('disk');
    },
  } as Partial<HostFunctions> as HostFunctions);
  await Promise.all([pending.read(), refused.read(), marker.read()]);
  writes.length = 0;
});

const add = (text: string) => (list: string[]) => [...list, text];
const without = (text: string) => (list: string[]) => list.filter((each) => each !== text);
const stored = () => Object.fromEntries(disk);

test('what is changed together reaches the disk together, and no change overtakes another', async () => {
  const first = pending.change(add('c'));
  // One microtask lets the first write take up 'c' and start its read; the changes below come too
  // late for it and share the second write.
  await Promise.resolve();
  const moved = Promise.all([
    pending.change(without('a')),
    refused.change((table) => ({ ...table, a: 'closed' })),
    marker.change(() => 'asked'),
  ]);
  const read = pending.read();
  expect([pending.current(), await first, await moved]).toEqual([['b', 'c'], true, [true, true, true]]);
  expect(await read).toEqual(['b', 'c']);
  expect(stored()).toEqual({ pending: '["b","c"]', refused: '{"x":"1","a":"closed"}', marker: '"asked"' });
  expect(writes.filter((keys) => keys.includes('refused') || keys.includes('marker'))).toEqual([
    ['pending', 'refused', 'marker'],
  ]);

  await marker.change(() => null);
  expect(disk.has('marker')).toBe(false);
});

test('records that lie apart are read at once, and a change writes its own alone', async () => {
  disk = new Map([
    ['order:a', '"soup"'],
    ['order:b', '{half'],
  ]);
  const orders = storedRecords('order:', readText);
  // Nothing is read yet, so memory holds "null and tea" at first; the write loads "soup" and
  // applies the change to that.
  const isWritten = orders.change('a', (text) => `${text} and tea`);
  await orders.read();
  expect([await isWritten, orders.names(), orders.current('a')]).toEqual([true, ['a'], 'soup and tea']);
  await Promise.all([orders.change('b', () => 'cake'), orders.change('a', () => null)]);
  expect(stored()).toEqual({ 'order:b': '"cake"', 'order:b_unreadable': '{half' });
  expect(writes).toEqual([['order:a'], ['order:b', 'order:b_unreadable', 'order:a']]);
});

test.each(['unreadable', 'full', 'unsure'] as const)('with a disk that is %s, memory goes on', async (trouble) => {
  state = trouble;
  expect(await Promise.all([pending.change(add('c')), refused.change(() => ({ y: '2' }))])).toEqual([false, false]);
  expect([pending.current(), refused.current()]).toEqual([['a', 'b', 'c'], { y: '2' }]);
  // Only here does reading reject: after the other two, the value that the failed write wanted is
  // the answer, without asking the disk.
  if (trouble === 'unreadable') await expect(pending.read()).rejects.toThrow('disk');
  if (trouble !== 'unsure') expect(stored()).toEqual({ pending: '["a","b"]', refused: '{"x":"1"}' });

  // By itself, both in one step, and each change once.
  state = 'well';
  writes.length = 0;
  // After "full" and "unsure" the retry starts from the value that the failed write wanted, not
  // from the disk: "unsure" has already put 'c' there, and adding it again would give a, b, c, c.
  await vi.waitFor(() => expect(writes).toEqual([['pending', 'refused']]));
  expect(stored()).toEqual({ pending: '["a","b","c"]', refused: '{"y":"2"}' });
  expect(await pending.read()).toEqual(['a', 'b', 'c']);
});

test('a write that somebody waits for is repeated while the host is away, and not where the disk is full', async () => {
  const tried: string[] = [];
  const failing = async (error: Error) => {
    tried.length = 0;
    let isOver = false;
    useHostFunctions({
      write: async () => {
        tried.push(error.message);
        if (!isOver) throw error;
      },
    } as Partial<HostFunctions> as HostFunctions);
    const written = writeWithChanges({ copy: 'sale' }).then(
      () => true,
      () => false,
    );
    // 200 ms lie well within the 1000 for which a write is repeated every 50, so several tries
    // fail before the host takes one.
    await sleep(200);
    isOver = true;
    return written;
  };
  const away = Object.assign(new Error('away'), { name: 'HostLost' });
  expect([await failing(away), tried.length > 1]).toEqual([true, true]);
  expect([await failing(new Error('full')), tried.length]).toEqual([false, 1]);
});

test('what cannot be read is set aside by the write that replaces it', async () => {
  disk = new Map([
    ['pending', '["a",7,"b"]'],
    ['refused', '["no table"]'],
    ['marker', '{half'],
  ]);
  expect([await pending.read(), await refused.read(), await marker.read()]).toEqual([['a', 'b'], {}, null]);
  expect(disk.size).toBe(3);
  await Promise.all([pending.change(add('c')), refused.change((table) => table), marker.change(() => 'asked')]);
  // By now the stored list is wholly readable, so this write carries no "_unreadable" key and the
  // copy made before stays as it was.
  await pending.change(add('d'));
  expect(stored()).toEqual({
    pending: '["a","b","c","d"]',
    pending_unreadable: '["a",7,"b"]',
    refused: '{}',
    refused_unreadable: '["no table"]',
    marker: '"asked"',
    marker_unreadable: '{half',
  });
});
