import { expect, test } from 'vitest';
import { createLoadedList } from './loadedList.ts';

function deferred() {
  let resolve: (items: string[]) => void = () => {};
  const promise = new Promise<string[]>((done) => {
    resolve = done;
  });
  return { promise, resolve };
}

test('only the latest load counts, with what was changed since it began', async () => {
  const list = createLoadedList<string>();
  const shown = () => list.store.getState();
  const early = deferred();
  const late = deferred();

  const first = list.load(() => early.promise);
  const second = list.load(() => late.promise);
  list.change((items) => [...items, 'sent']);
  late.resolve(['b']);
  await second;
  early.resolve(['a']);
  await first;
  expect(shown().items).toEqual(['b', 'sent']);

  await expect(list.repeat(() => Promise.reject(new Error()))).rejects.toThrow();
  expect(shown()).toEqual({ items: ['b', 'sent'], failed: false });
  await expect(list.load(() => Promise.reject(new Error()))).rejects.toThrow();
  expect(shown()).toEqual({ items: null, failed: true });
});
