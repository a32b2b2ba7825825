/*
 * Checks which jobs reach a printer as images and which stay text. Before each test the chosen
 * render modes are reset and a renderer that works in Node is registered; a test may swap that
 * renderer, and the teardown takes it away again. The first test goes through printRaw and reads
 * the sheets of the fixture's printer, while the others call asBitmapIfWanted and judge the bytes
 * it returns.
 */
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { readEscpos } from '../../../demo/printer/escpos.ts';
import { createNodeRenderer } from '../../../fixtures/drawnPaper.ts';
import { test } from '../../../fixtures/shop.ts';
import { bonRenderer } from '../../platform/modules/bonRenderer.ts';
import { iminPrinter } from '../../platform/modules/iminPrinter.ts';
import { sunmiPrinter } from '../../platform/modules/sunmiPrinter.ts';
import { ESCPOSBuilder } from '../escposBuilder.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { resetBuiltinPrinter } from '../transports/builtinPrinter.ts';
import { printRaw } from '../transports/printRaw.ts';
import { asBitmapIfWanted } from './asBitmapIfWanted.ts';
import { resetRenderModes, setRenderMode } from './renderModes.ts';

const network: PrinterConfig = { id: 'p1', type: 'network', name: 'TM', address: '' };
const bon = () => new ESCPOSBuilder().init().line('Rösti').feed(3).cut().toBuffer();
const kindsOf = (bytes: Uint8Array) => readEscpos(bytes).map(({ does }) => does);
/**
 * Line and feed of bon() are inside the image once it is drawn, so no command that prints text may
 * remain.
 */
const AS_IMAGE = ['reset', 'image', 'cut'];

beforeEach(() => {
  resetRenderModes();
  bonRenderer.register(createNodeRenderer());
});
afterEach(() => bonRenderer.register(undefined));

test('a network printer gets an image with ink on it, and text once somebody chose that', async ({
  service: { printer },
}) => {
  const theke = { ...network, address: printer.address };
  // No mode is chosen yet, so this sheet shows what a network printer gets by default.
  await printRaw(theke, bon());
  await setRenderMode('p1', 'text');
  await printRaw(theke, bon());
  expect(printer.sheets.map(({ lines }) => lines[0])).toEqual(['[Bild]', 'Rösti']);
  const image = printer.sheets[0]?.bands[0]?.shows;
  // Letters of 24 dots take a line of 28 (24 × 1.17, rounded), which leaves 84 of the 112 dots for
  // the feed.
  expect(image).toMatchObject({ does: 'image', width: 576, height: 112 });
  const ink = image && 'dots' in image ? image.dots.filter(Boolean).length : 0;
  expect(ink).toBeGreaterThan(50);
});

test('a printer within the register prints images only when it is an iMin', async ({ service: _ }) => {
  const builtin = { getPrinterStatus: async () => 'NORMAL', printRawData: async () => {} };
  const sunmi: PrinterConfig = { ...network, id: 'p2', type: 'sunmi' };
  // An iMin and a Sunmi share the type 'sunmi'. Even with this choice the Sunmi gets text, because
  // asBitmapIfWanted returns before it looks at the mode.
  await setRenderMode('p2', 'bitmap');
  const kinds: string[][] = [];
  for (const module of [sunmiPrinter, iminPrinter]) {
    resetBuiltinPrinter();
    module.register(builtin);
    kinds.push(kindsOf(await asBitmapIfWanted(sunmi, bon())));
    module.register(undefined);
  }
  resetBuiltinPrinter();
  expect(kinds[0]).toContain('print');
  expect(kinds[1]).toEqual(AS_IMAGE);
});

test('what cannot or need not be drawn prints as it is', async ({ service: _ }) => {
  const pulse = new ESCPOSBuilder().init().openDrawer().toBuffer();
  const label = new TextEncoder().encode('SIZE 50 mm,30 mm\nPRINT 1\n');
  const doubleStrike = new ESCPOSBuilder().init().raw([27, 71, 1]).line('Rösti').toBuffer();
  // toBe asks for the very same array, not for an equal one: the job is handed through untouched.
  for (const job of [pulse, label, doubleStrike]) expect(await asBitmapIfWanted(network, job)).toBe(job);

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The rejection ends in the catch of asBitmapIfWanted, which warns and returns the text.
  bonRenderer.register({ renderRows: () => Promise.reject(new Error('no memory')) });
  const job = bon();
  expect(await asBitmapIfWanted(network, job)).toBe(job);
  expect(warn).toHaveBeenCalledWith('[print] Bild-Druck nicht möglich, drucke Text:', expect.any(Error));
  bonRenderer.register(undefined);
  expect(await asBitmapIfWanted(network, job)).toBe(job);
});
