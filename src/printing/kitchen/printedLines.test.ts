import { afterEach, beforeEach, expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { dropDue } from './dueLines.ts';
import { withNote } from './kitchenRecord.ts';
import { changeRecord } from './kitchenRecords.ts';
import { kitchenRun, kitchenRunOfTwo } from './kitchenRun.ts';
import { markSplitPaidOff } from './paidPart.ts';
import {
  computeUnprintedItems,
  getPrintedSnapshot,
  markItemsPrinted,
  markItemsPrintedExcept,
  markSubsetPrinted,
} from './printedLines.ts';

let time = 1_800_000_000_000;
beforeEach(() => setClock({ now: () => time, random: Math.random, after: () => () => {} }));
afterEach(() => setClock());

const line = (productName: string, quantity = 1, more: Partial<OrderLine> = {}): OrderLine => ({
  productName,
  quantity,
  ...more,
});
const colas = (quantity: number) => [line('Cola', quantity)];
const key = lineKey(line('Cola'));
const note = (orderId: string, lines: OrderLine[], readAt?: number) =>
  kitchenRun(orderId, (run) => markItemsPrinted(run, lines, readAt));

test('of a ticket that grows the kitchen gets what it does not have', async ({ service: _ }) => {
  const lines = [line('Cola', 2), line('Suppe', 1, { course: 2 })];
  expect(await computeUnprintedItems('a', lines)).toEqual(lines);
  expect(await computeUnprintedItems('a', lines, lines)).toEqual([]);
  await note('a', lines);
  // A discount makes no other dish, a note does.
  const grown = [line('Cola', 2, { optionsText: 'Rabatt -10%' }), line('Cola'), line('Suppe', 1, { note: 'heiss' })];
  expect(await computeUnprintedItems('a', grown)).toEqual(grown.slice(1));

  // What failed is due again, but for what was printed before.
  const more = [line('Cola', 3), line('Tee')];
  await kitchenRun('a', (run) => markItemsPrintedExcept(run, more, more));
  expect(await getPrintedSnapshot('a')).toEqual({ [key]: 2 });
  await kitchenRun('a', (run) => markSubsetPrinted(run, colas(4), colas(3)));
  expect(await getPrintedSnapshot('a')).toEqual({ [key]: 3 });
});

test('an answer that comes late does not make the kitchen forget what was printed since', async ({ service: _ }) => {
  const sentAt = time;
  time += 60_000;
  await note('late', [line('Cola'), line('Tee')]);
  await note('late', colas(2), sentAt);
  expect(await computeUnprintedItems('late', [line('Cola', 2), line('Tee', 2)])).toEqual([line('Tee')]);
});

test('a dish that the kitchen has got counts as printed on any table, one of a sale that never was does not', async ({
  service: _,
}) => {
  const [soup, tea] = [line('Suppe', 1, { id: 'soup' }), line('Tee', 1, { id: 'tea' })];
  await note('first table', [soup]);
  await changeRecord('sale', (record) => withNote(record, { key: 'sale', by: 'sale', at: time, lines: [tea] }));
  await dropDue('sale');
  const another = { ...soup, id: 'another' };
  expect(await computeUnprintedItems('second table', [soup, another, tea])).toEqual([another, tea]);
  // Once it is known there, one more on its line is new.
  await note('second table', [soup]);
  expect(await computeUnprintedItems('second table', [{ ...soup, quantity: 2 }])).toEqual([soup]);
});

test('a part that is paid apart leaves its ticket once, also when it was paid during a slow print', async ({
  service: _,
}) => {
  const split = (name: string, since: number) =>
    kitchenRunOfTwo('t', 'part', (run, childOrderId) =>
      markSplitPaidOff(run, [{ key, qty: 1.6 }], { key: name, since, childOrderId }),
    );
  expect(await split('one', time)).toBe('no_snapshot');
  const readAt = time;
  time += 20_000;
  await note('t', colas(3), readAt);
  expect([await split('one', readAt + 5000), await split('one', readAt + 5000)]).toEqual(['reduced', 'already']);
  expect([await getPrintedSnapshot('t'), await getPrintedSnapshot('part')]).toEqual([{ [key]: 1 }, { [key]: 2 }]);
  expect(await split('two', readAt - 5000)).toBe('rebased');
  expect(await computeUnprintedItems('t', colas(2))).toEqual(colas(1));
});

test('the disk keeps the newest 300 orders of three days', async ({ service: _ }) => {
  await note('old', colas(1));
  time += 259_200_000 - 1;
  await note('first', colas(1));
  const prefix = 'kitchen_record_v3:';
  const stored = async () => Object.keys(await storage.getAll(prefix)).map((name) => name.slice(prefix.length));
  expect(await stored()).toEqual(expect.arrayContaining(['old', 'first']));
  time += 1;
  expect(await getPrintedSnapshot('old')).toEqual({ [key]: 1 });
  await Promise.all(Array.from({ length: 300 }, (_, at) => note(`order ${at}`, colas(1))));
  const kept = await stored();
  expect([kept.length, kept.includes('old'), kept.includes('first')]).toEqual([300, false, false]);
});
