/*
 * Checks how the printers' render modes are loaded, chosen and kept, against a host whose disk is
 * a plain object. The tests can make that disk fail and count its reads. Modes chosen by hand live
 * in one table shared by the whole module, so it is reset before each test; without a choice the
 * type of the printer decides.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { quickClock } from '../../../fixtures/quickClock.ts';
import type { HostFunctions } from '../../../host/functions.ts';
import { setClock } from '../../platform/clock.ts';
import { useHostFunctions } from '../../platform/host.ts';
import type { PrinterConfig } from '../printerStore.ts';
import {
  effectiveRenderMode,
  getChosenRenderMode,
  loadRenderModes,
  resetRenderModes,
  setRenderMode,
} from './renderModes.ts';

const KEY = 'printer_render_modes_v1';
let disk: Record<string, string | null>;
let isReadable: boolean;
let reads: number;

beforeEach(() => {
  setClock(quickClock(20));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // "fax" is no render mode, so the entry of "old" has to be dropped on reading.
  disk = { [KEY]: '{"bar":"text","grill":"text","old":"fax"}' };
  isReadable = true;
  reads = 0;
  useHostFunctions({
    read: async (key) => {
      reads++;
      if (!isReadable) throw new Error('disk');
      return disk[key] ?? null;
    },
    write: async (changes) => void Object.assign(disk, changes),
  } as Partial<HostFunctions> as HostFunctions);
  // The table and the promise of its read outlive a test, so both start afresh here.
  resetRenderModes();
});

const chosen = () => ['bar', 'grill', 'old'].map(getChosenRenderMode);

// The choice is made while the first read is still under way, so the "text" on disk must not
// overwrite it.
test('all wait for the one read, and a mode chosen meanwhile wins', async () => {
  await Promise.all([loadRenderModes(), setRenderMode('grill', 'bitmap'), loadRenderModes()]);
  await loadRenderModes();
  expect(chosen()).toEqual(['text', 'bitmap', undefined]);
  // The write stores the whole table, which is why "old" is gone from the disk as well.
  expect(JSON.parse(disk[KEY] ?? '')).toEqual({ bar: 'text', grill: 'bitmap' });
  expect(reads).toBeLessThan(3);
});

test('a disk that cannot be read for a while loses no printer its mode', async () => {
  isReadable = false;
  // A failed load resolves all the same and forgets its promise, so that the later call reads
  // again.
  await loadRenderModes();
  await setRenderMode('grill', 'bitmap');
  expect(chosen()).toEqual([undefined, 'bitmap', undefined]);
  // Writing now would store "grill" alone and lose the mode of "bar", so the disk has to stay as
  // it was.
  expect(disk[KEY]).toContain('"grill":"text"');
  isReadable = true;
  await loadRenderModes();
  expect(chosen()).toEqual(['text', 'bitmap', undefined]);
});

test.each<[PrinterConfig['type'], boolean, string]>([
  ['network', false, 'bitmap'],
  ['usb', false, 'bitmap'],
  ['bluetooth', false, 'text'],
  ['sunmi', true, 'bitmap'],
  ['sunmi', false, 'text'],
])('a %s printer (iMin: %s) prints %s until somebody chooses', async (type, isImin, mode) => {
  const printer: PrinterConfig = { id: 'new', type, name: type, address: '' };
  expect(effectiveRenderMode(printer, isImin)).toBe(mode);
  // The opposite of the default is chosen, to show that a choice beats the type in both
  // directions.
  await setRenderMode('new', mode === 'text' ? 'bitmap' : 'text');
  expect(effectiveRenderMode(printer, isImin)).not.toBe(mode);
});
