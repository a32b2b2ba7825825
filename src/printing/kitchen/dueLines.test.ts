import { afterEach, beforeEach, expect, test } from 'vitest';
import type { HostFunctions } from '../../../host/functions.ts';
import { createDevice, type Device } from '../../../trial/register/device.ts';
import { createLife } from '../../../trial/register/life.ts';
import { createWorld, type World } from '../../../trial/register/world.ts';
import { setClock } from '../../platform/clock.ts';
import { hostEvents, useHostFunctions as playHost } from '../../platform/host.ts';
import { usePrinterStore } from '../printerStore.ts';
import { noteDue, noteDueFirst, notePrint } from './dueLines.ts';
import { kitchenRun } from './kitchenRun.ts';

let world: World;
let device: Device;
beforeEach(() => {
  world = createWorld(1);
  device = createDevice(world);
  const life = createLife(world);
  setClock({ ...world, after: life.after });
  playHost(device.functionsFor(life, hostEvents) as HostFunctions);
  usePrinterStore.setState({
    printers: [{ id: 'b', type: 'network', name: 'Bar', address: 'bar', categoryIds: ['drinks'] }],
  });
});
afterEach(() => setClock());

const lines = [{ productName: 'Cola', quantity: 1, categoryId: 'drinks' }];
const pass = (ms: number) => world.until(new Promise<void>((resolve) => void world.after(ms, resolve)));
const noted = (order: string) =>
  `${order} ${device.disk.has(`kitchen_record_v3:${order}`) ? 'is noted' : 'is not noted'}`;

test('a bon waits for a host that is away until it is noted, and a full disk keeps none back', async () => {
  const prints: string[] = [];
  const print = (table: string) =>
    kitchenRun(table, async (run) => {
      await notePrint(run, 'save', lines);
      prints.push(noted(table));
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
});

test('without a host nothing is sent that only a note on the disk could tell of; a full disk stops nobody', async () => {
  const accept = (order: string) =>
    world.until(
      noteDueFirst(order, { key: 'accept', by: 'accept', lines }).then(
        () => noted(order),
        ({ code }) => code,
      ),
    );
  device.host.isAway = true;
  expect(await accept('web 1')).toBe('ERR_NETWORK');
  device.host.comeBack();
  expect(await accept('web 2')).toBe('web 2 is noted');
  device.isFull = true;
  expect(await accept('web 3')).toBe('web 3 is not noted');
});
