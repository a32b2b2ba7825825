import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { getKitchenSplitMode, loadKitchenSplitModes, setKitchenSplitMode, splitKitchenItems } from './kitchenSplit.ts';

const lines = [
  { productName: 'Suppe', quantity: 2, course: 2 },
  { productName: 'Salat', quantity: 1, course: 1 },
  { productName: 'Käse', quantity: 2, measuredQty: 1.5 },
];
const bons = (mode: string) =>
  splitKitchenItems(lines, mode).map((bon) => bon.map((line) => `${line.quantity} ${line.productName}`));

test('lines are cut into bons by mode', () => {
  expect(bons('unknown')).toEqual([['2 Suppe', '1 Salat', '2 Käse']]);
  expect(bons('position')).toEqual([['1 Salat'], ['2 Suppe'], ['2 Käse']]);
  expect(bons('piece')).toEqual([['1 Salat'], ['1 Suppe'], ['1 Suppe'], ['2 Käse']]);
  expect(splitKitchenItems([], 'piece')).toEqual([]);
});

test('a mode set before the stored ones are read keeps those of the other printers', async ({ service: _ }) => {
  await storage.set('printer_kitchen_split_v1', JSON.stringify({ bar: 'piece', grill: 'position', old: 'all' }));
  await setKitchenSplitMode('grill', 'piece');
  await loadKitchenSplitModes();
  expect(['bar', 'grill', 'old', 'new'].map(getKitchenSplitMode)).toEqual(['piece', 'piece', 'none', 'none']);
  expect(JSON.parse((await storage.get('printer_kitchen_split_v1')) ?? '')).toMatchObject({
    bar: 'piece',
    grill: 'piece',
  });
});
