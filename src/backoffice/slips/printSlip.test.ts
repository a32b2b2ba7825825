/*
 * Sends one small slip through printSlip without a printer, to an unplugged one and to a working
 * one, and compares the answer with what staff read.
 */
import { expect } from 'vitest';
import { startCart, toasts } from '../../../fixtures/cart.ts';
import { alert, signIn } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { printSlip } from './printSlip.ts';

const slip = () => new PrintoutBuilder().init().line('SB-207').cut();

test('whoever waits for a slip is told why none comes', async ({ service: { shop, printer } }) => {
  startCart();
  await signIn(shop);
  // Both are cleared, because the selected printer steps in when there is no receipt printer.
  usePrinterStore.setState({ printers: [], selectedPrinter: null });
  expect([await printSlip(slip), alert()?.text]).toEqual([false, 'Kein Drucker konfiguriert']);
  startCart();
  usePrinterStore.setState({ printers: shop.printers as never });
  await printer.setTrouble('unplugged', true);
  expect([await printSlip(slip), toasts()]).toEqual([false, ['Netzwerkdrucker nicht erreichbar']]);
  await printer.setTrouble('unplugged', false);
  // Just one sheet: the slip that failed before is not printed later.
  expect([await printSlip(slip), printer.sheets.length]).toEqual([true, 1]);
});
