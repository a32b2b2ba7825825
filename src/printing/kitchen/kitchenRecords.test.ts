/*
 * Fills the storage with kitchen records of several formats, readable ones beside malformed ones,
 * and checks what the register knows after reading them. The reading has to finish first, since
 * the printed units and due notes are asked from what it has loaded.
 */
import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { dueOf } from './dueLines.ts';
import { recordsAreKnown } from './kitchenRecords.ts';
import { getPrintedSnapshot } from './printedLines.ts';

test('whatever lies on the disk, the kitchen gets its bons, and what is readable counts', { timeout: 3000 }, async ({
  service: _,
}) => {
  const ts = Date.now();
  const soup = { id: '1', productName: 'Suppe', quantity: 1 };
  const lines = { 'Suppe||||': 1 };
  const note = { key: 'save', by: 'save', at: ts, lines: [soup] };
  const record = (printed: object) => JSON.stringify({ ts, due: [], printed });
  // The part leaving "first" lists only null, so it must take nothing off that order's printed
  // units.
  await storage.change({
    'kitchen-printed-v1': JSON.stringify({ first: { ts, lines }, odd: { ts, lines, paidOff: null, ids: null } }),
    'kitchen_due_v1:owed': JSON.stringify([note]),
    'kitchen_due_v1:odd': JSON.stringify([{ ...note, lines: [null], isCounted: true }]),
    kitchen_leaving_parts_v1: JSON.stringify([{ orderId: 'first', paid: [null], key: 'guest' }]),
    'kitchen_record_v3:counted': record({ billAt: ts, lines, ids: { 1: 1 }, keys: { 1: 'Suppe||||' }, paidOff: [] }),
    'kitchen_record_v3:odd': JSON.stringify({ ts, due: [null], leaving: [null] }),
  });
  // A reading that kept failing on a malformed entry would leave this waiting until the timeout.
  await recordsAreKnown();
  expect(await Promise.all(['first', 'counted'].map(getPrintedSnapshot))).toEqual([lines, lines]);
  expect(await dueOf('owed')).toEqual([note]);
});
