import { expect, test, vi } from 'vitest';
import type { HostFunctions } from '../../../host/functions.ts';
import { createDevice } from '../../../trial/register/device.ts';
import { createLife, type Life } from '../../../trial/register/life.ts';
import { createWorld } from '../../../trial/register/world.ts';
import type { PendingSplitSettle } from '../../unsent/split/pendingSettles.ts';

const world = createWorld(1);
const device = createDevice(world);
let life: Life | undefined;

/** What a register that starts now knows of its kitchen. */
async function start() {
  life?.end();
  life = createLife(world);
  vi.resetModules();
  const { setClock } = await import('../../platform/clock.ts');
  const { hostEvents, useHostFunctions: playHost } = await import('../../platform/host.ts');
  setClock({ ...world, after: life.after });
  playHost(device.functionsFor(life, hostEvents) as HostFunctions);
  return {
    ...(await import('./paidPart.ts')),
    ...(await import('./kitchenRecord.ts')),
    ...(await import('./kitchenRecords.ts')),
    ...(await import('./printedLines.ts')),
    ...(await import('./kitchenRun.ts')),
    ...(await import('./dueLines.ts')),
    ...(await import('../printMemories.ts')),
    ...(await import('../../unsent/split/pendingSettles.ts')),
    ...(await import('../printSwitches.ts')),
    ...(await import('../printerStore.ts')),
  };
}

const pass = (ms: number) => world.until(new Promise<void>((resolve) => void world.after(ms, resolve)));
const colas = (quantity: number) => [{ productName: 'Cola', quantity }];
const key = 'Cola||||';

test('a part that was paid while its ticket printed is off the record, also when the power went before the bon was out', async () => {
  const first = await start();
  await world.until(first.kitchenRun('table', (run) => first.markItemsPrinted(run, colas(3))));
  await pass(1000);
  void first.kitchenRun('table', () => new Promise(() => {}));
  const since = world.now();
  const part = { orderId: 'table', paid: [{ key, qty: 1 }], key: 'guest', since, childOrderId: 'part' };
  void first.takePaidPartOff(part);
  await pass(5000);
  expect(await world.until(first.getPrintedSnapshot('table'))).toEqual({ [key]: 3 });

  for (let starts = 0; starts < 2; starts += 1) {
    const next = await start();
    // The next guest has the same.
    expect(await world.until(next.computeUnprintedItems('table', colas(3)))).toEqual(colas(1));
    expect(await world.until(next.getPrintedSnapshot('part'))).toEqual({ [key]: 1 });
    await pass(5000);
    expect(device.disk.get('kitchen_record_v3:table')).not.toContain('leaving');
  }
});

test('a part that comes off its ticket right after a start takes along what is due of it', async () => {
  const first = await start();
  const printer = { id: 'b', type: 'network', name: 'Bar', address: 'bar', categoryIds: ['drinks'] } as const;
  first.usePrinterStore.setState({ printers: [{ ...printer, categoryIds: ['drinks'] }] });
  const lines = colas(1).map((line) => ({ ...line, categoryId: 'drinks' }));
  await world.until(first.noteDue('bill', { key: 'save', by: 'save', lines }));
  const next = await start();
  const part = { orderId: 'bill', paid: [{ key, qty: 1 }], key: 'guest', since: world.now(), childOrderId: 'sale' };
  await world.until(next.takePaidPartOff(part));
  expect(await world.until(Promise.all([next.dueOf('bill'), next.dueOf('sale')]))).toMatchObject([[], [{ lines }]]);
});

test('what others have ordered comes out with the guest who pays it apart here before it was printed for them', async () => {
  const register = await start();
  const printer = { id: 'b', type: 'network', name: 'Bar', address: 'bar', categoryIds: ['drinks'] } as const;
  register.usePrinterStore.setState({ printers: [{ ...printer, categoryIds: ['drinks'] }] });
  const drinks = (id: string) => colas(1).map((line) => ({ ...line, id, categoryId: 'drinks' }));
  const cases = [
    { ticket: 'printed here for all', isForOthers: true, isDue: true },
    { ticket: 'begun by a bon that may be out', isForOthers: true, isBegun: true, isDue: true },
    { ticket: 'printed by whoever saves it', isForOthers: false, isDue: false },
    { ticket: 'without the part by now', isForOthers: true, isOff: true, isDue: true },
    { ticket: 'begun, and without the part by now', isForOthers: true, isBegun: true, isOff: true, isDue: true },
    { ticket: 'of which the first was paid', isForOthers: true, paysFirst: true, isDue: false },
    { ticket: 'without its first by now', isForOthers: true, paysFirst: true, isOff: true, isDue: false },
  ];
  for (const { ticket, isForOthers, isBegun, isOff, paysFirst, isDue } of cases) {
    const [sale, splitKey] = [`part of one ${ticket}`, `key of one ${ticket}`];
    const [printed, ordered] = [drinks(`first, ${ticket}`), drinks(`second, ${ticket}`)];
    const lines = paysFirst ? printed : ordered;
    await world.until(register.setAutoPrintChannelEnabled('quindle', isForOthers));
    await world.until(register.kitchenRun(ticket, (run) => register.markItemsPrinted(run, printed)));
    if (isBegun) await world.until(register.noteDue(ticket, { key: 'auto', by: 'auto', lines: ordered }));
    const part = { orderId: ticket, paid: register.unitsOf(lines), key: splitKey, since: world.now() };
    const settle = { orderId: ticket, body: { splitKey } } as PendingSplitSettle;
    await world.until(
      isOff ? register.takePaidPartOff({ ...part, childOrderId: sale }) : register.enqueuePendingSplitSettle(settle),
    );
    await world.until(
      register.kitchenRunOfTwo(ticket, sale, (run, child) =>
        register.takeDueOfPart(run, child, lines, splitKey, { id: ticket, items: [...ordered, ...printed] }),
      ),
    );
    const due = [await register.dueOf(ticket), await register.dueOf(sale)].map((notes) =>
      notes.reduce((sum, note) => sum + note.lines.length, 0),
    );
    expect([ticket, ...due]).toEqual([ticket, 0, Number(isDue)]);
  }
});

test('whether a dish is still due may be unclear, and stays so when its guests move', async () => {
  const { changeRecord, kitchenRun, recordOf, takePartOff, withNote } = await start();
  const note = { key: 'save', by: 'unclear', at: world.now(), lines: colas(1) } as const;
  await world.until(kitchenRun('here', () => changeRecord('here', (record) => withNote(record, note))));
  const part = {
    paid: [{ key, qty: 1 }],
    key: 'move',
    since: world.now(),
    haveMoved: true,
    childOrderId: 'there',
  } as const;
  await world.until(takePartOff('here', part));
  expect([recordOf('here').due, recordOf('there')]).toMatchObject([[], { due: [note] }]);
  expect(recordOf('there').printed).toBeUndefined();
});

test('a device that knew dishes by their names goes on with what it has printed', async () => {
  const stored = { ts: world.now(), lines: { 'Tagessuppe||||': 2 } };
  device.disk.set('kitchen-printed-v1', JSON.stringify({ old: stored }));
  const next = await start();
  const items = [{ id: 'line', productId: 'soup', productName: 'Soup of the day', quantity: 3 }];
  const inGerman = items.map((line) => ({ ...line, productName: 'Tagessuppe' }));
  const order = { id: 'old', updatedAt: '2026', items: inGerman };
  await world.until(next.kitchenRun('old', (run) => next.followOrder(run, order)));
  expect(await world.until(next.computeUnprintedItems('old', items))).toMatchObject([{ quantity: 1 }]);
  await pass(5000);
  expect(device.disk.get('kitchen-printed-v1')).toBe('{}');
});

test('a bon that was under way when the power went may be out: its cancellation is told in the kitchen', async () => {
  const first = await start();
  const printer = { id: 'k', type: 'network', name: 'Küche', address: 'kitchen', categoryIds: ['soups'] } as const;
  first.usePrinterStore.setState({ printers: [{ ...printer, categoryIds: ['soups'] }] });
  const lines = [{ productName: 'Tagessuppe', quantity: 1, categoryId: 'soups' }];
  await world.until(first.noteDue('web', { key: 'auto:1', by: 'auto', lines }));
  const isKnown = async (id: string, run = first) => world.until(run.wasKitchenPrintedHere(id));
  expect(await isKnown('web')).toBe(false);
  const next = await start();
  expect([await isKnown('web', next), await isKnown('other', next)]).toEqual([true, false]);
});
