import { expect, test } from 'vitest';
import {
  buildInventorySnapshot,
  countsFromSnapshotDenominations,
  isWatermarkBelow,
  mapDenominations,
} from './recyclerInventory.ts';

const section = (...entries: [key: string, total: unknown, amount: unknown][]) => ({
  denominations: entries.map(([key, total, amount]) => ({ key, total, amount })),
});
const inventory = {
  note: section(['CHF_2000', 3, 60], ['CHF_100000', 1, 1000], ['CHF_20000', '2', '400']),
  coin: section(['CHF_5', 7, 0.35], ['CHF_500', 2, 10], ['EUR_200', 1, 2], ['CHF_50', null, null]),
};

test('what the machine holds, by denomination; what nobody knows counts in the total only', () => {
  const { notes, coins, unmapped, countsByDenom, ...totals } = mapDenominations(inventory);
  expect(notes.map(({ valueCents, count }) => `${count}×${valueCents}`)).toEqual(['2×20000', '3×2000']);
  expect(coins.map(({ valueCents, count }) => `${count}×${valueCents}`)).toEqual(['2×500', '0×50', '7×5']);
  expect(unmapped.map(({ key, type }) => `${key} ${type}`)).toEqual(['CHF_100000 note', 'EUR_200 coin']);
  expect(countsByDenom).toEqual({ 200: 2, 20: 3, 5: 2, 0.05: 7 });
  expect(totals).toEqual({ noteTotalCents: 46000, coinTotalCents: 1035, totalCents: 147235 });
  expect(buildInventorySnapshot(inventory)).toMatchObject({ totalCents: 147235, noteTotalCents: 146000 });
  expect(mapDenominations('<h1>Error</h1>').totalCents).toBe(0);
});

test('counts of a snapshot are whole or none', () => {
  const { denominations } = buildInventorySnapshot({ note: section(['CHF_2000', 3, 60], ['CHF_2000', 1, 20]) });
  expect(countsFromSnapshotDenominations(denominations)).toEqual({ 20: 4 });
  expect(countsFromSnapshotDenominations(buildInventorySnapshot(inventory).denominations)).toBeNull();
  expect(countsFromSnapshotDenominations(null)).toEqual({});
});

test.each([
  [{ low: 4 }, true],
  [{ lower: '3' }, false],
  [{ low: 0 }, null],
  [{ min: 'many' }, null],
  [{ total: 9 }, true],
])('with the limit %o, three 20-franc notes are few: %s', (limit, isFew) => {
  const watermark = {
    note: {
      denominations: [
        { key: 'CHF_2000', ...limit },
        { key: 'CHF_1000', low: 5 },
      ],
    },
  };
  expect(isWatermarkBelow(watermark, inventory)).toBe(isFew);
  expect(isWatermarkBelow(null, inventory)).toBeNull();
});
