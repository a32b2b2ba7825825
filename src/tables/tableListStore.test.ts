import { afterEach, expect, vi } from 'vitest';
import { signIn } from '../../fixtures/checkout.ts';
import { test } from '../../fixtures/shop.ts';
import { tableBindingSupport } from '../session/serveCheck.ts';
import { useTableListStore } from './tableListStore.ts';

const list = useTableListStore.getState;
afterEach(() => {
  vi.restoreAllMocks();
  list().reset();
});

test('the tables come in two forms, and stay while the service does not answer', async ({ service: { shop } }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await signIn(shop);
  await list().load();
  await list().loadElements();
  const { tables, elements } = list();
  expect([tables.length, elements.length, tableBindingSupport()]).toEqual([shop.tables.length, 4, 'yes']);
  // Nothing has changed, and nothing is drawn anew.
  await list().load();
  expect(list()).toMatchObject({ tables, elements });
  expect([list().tables === tables, list().elements === elements]).toEqual([true, true]);

  shop.failures = [{ kind: 'refuse', path: 'GET /pos/tables', status: 500 }];
  expect(await list().load()).toEqual([]);
  expect(list().tables).toBe(tables);
  shop.failures = [];

  shop.tableRules = { bindsTables: false, listsElements: true };
  list().reset();
  await list().load();
  expect([list().tables.length, list().elements.length, tableBindingSupport()]).toEqual([tables.length, 4, 'no']);
});
