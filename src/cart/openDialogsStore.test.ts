/*
 * Checks that subscribers of the store hear only of real changes, and that each change brings a
 * new map, so those collected earlier keep their content.
 */
import { expect, test } from 'vitest';
import { useOpenDialogsStore } from './openDialogsStore.ts';

test('subscribers hear of changes only', () => {
  const { setDialogOpen } = useOpenDialogsStore.getState();
  const maps: object[] = [];
  const stop = useOpenDialogsStore.subscribe(({ openDialogs }) => maps.push(openDialogs));
  // Not open, so closing it tells nobody; five calls give three maps.
  setDialogOpen('payment-modal-1', false);
  setDialogOpen('pos-screen', true);
  setDialogOpen('pos-screen', true);
  setDialogOpen('payment-modal-1', true);
  setDialogOpen('pos-screen', false);
  stop();
  expect(maps).toEqual([
    { 'pos-screen': true },
    { 'pos-screen': true, 'payment-modal-1': true },
    { 'payment-modal-1': true },
  ]);
});
