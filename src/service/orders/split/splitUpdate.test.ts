import { expect, test } from 'vitest';
import { interpretSplitUpdate } from './splitUpdate.ts';

const block = (fields: object) => ({ items: [], splitUpdate: { version: 2, ...fields } });
const selection = [{ index: 0, qty: 2, itemId: 'l', quantityBefore: 3 }];

test.each<[string, unknown, string, string | number]>([
  ['waits', { queued: true, id: 'k', _offline: true }, 'queued', 'offline'],
  ['is done', block({ applied: true }), 'applied', 0],
  ['was done before, for too much', block({ applied: true, replayed: true, overpaidCents: 150 }), 'replayed', 150],
  ['is refused', block({ applied: false, reason: 'paid' }), 'not_applied', 'paid'],
  ['is refused without a reason', block({ reason: '' }), 'not_applied', 'unknown'],
  ['is skipped by an older service', { splitUpdateSkipped: true }, 'not_applied', 'paid'],
  ['is done by an older service', { items: [{ id: 'l', quantity: 1 }] }, 'legacy_ok', 0],
  ['is not done by an older service', { items: [{ id: 'l', quantity: 3 }] }, 'legacy_mismatch', 'line_changed'],
  ['is not done, says version 1', { ...block({ version: 1, applied: true }) }, 'legacy_mismatch', 'line_changed'],
])('the part that %s', (_, answer, kind, detail) => {
  const outcome = interpretSplitUpdate(answer, selection);
  expect([outcome.kind, outcome.ok ? outcome.overpaidCents : outcome.reason]).toEqual([kind, detail]);
  if (!outcome.ok) expect(outcome.overpaidCents).toBe(0);
});
