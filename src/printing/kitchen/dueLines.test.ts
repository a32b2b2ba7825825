import { expect, test } from 'vitest';
import type { HostFunctions } from '../../../host/functions.ts';
import { createDevice } from '../../../trial/register/device.ts';
import { createLife } from '../../../trial/register/life.ts';
import { createWorld } from '../../../trial/register/world.ts';
import { setClock } from '../../platform/clock.ts';
import { hostEvents, useHostFunctions as playHost } from '../../platform/host.ts';
import { usePrinterStore } from '../printerStore.ts';
import { noteDue, notePrint } from './dueLines.ts';
import { kitchenRun } from './kitchenRun.ts';

test('a bon waits for a host that is away until it is noted, and a full disk keeps none back', async () => {
  const world = createWorld(1);
  const device = createDevice(world);
  const life = createLife(world);
  setClock({ ...world, after: life.after });
  playHost(device.functionsFor(life, hostEvents) as HostFunctions);
  usePrinterStore.setState({
    printers: [{ id: 'b', type: 'network', name: 'Bar', address: 'bar', categoryIds: ['drinks'] }],
  });
  const pass = (ms: number) => world.until(new Promise<void>((resolve) => void world.after(ms, resolve)));
  const prints: string[] = [];
  const lines = [{ productName: 'Cola', quantity: 1, categoryId: 'drinks' }];
  const print = (table: string) =>
    kitchenRun(table, async (run) => {
      await notePrint(run, 'save', lines);
      prints.push(`${table} ${device.disk.has(`kitchen_record_v3:${table}`) ? 'is' : 'is not'} noted`);
    });

  await world.until(print('1'));
  device.host.isAway = true;
  void print('2');
  await world.until(noteDue('3', { key: 'save', by: 'save', lines }));
  void print('3');
  await pass(60_000);
  expect(prints).toEqual(['1 is noted']);
  device.host.comeBack();
  await pass(5000);
  expect(prints.toSorted()).toEqual(['1 is noted', '2 is noted', '3 is noted']);
  device.isFull = true;
  await world.until(print('4'));
  expect(prints.at(-1)).toBe('4 is not noted');
  setClock();
});
