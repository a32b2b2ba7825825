import { expect } from 'vitest';
import { test } from '../../demo/testShop.ts';
import { PrinterManager } from './printerManager.ts';
import { usePrinterStore } from './printerStore.ts';

test('a test page comes out of the shop printer', async ({ service: { printer } }) => {
  usePrinterStore.setState({ printers: [], selectedPrinter: null });
  const { address } = printer;
  await PrinterManager.testPrint({ id: 'p1', type: 'network', name: 'Bondrucker', label: 'Theke', address });
  expect(printer.sheets).toHaveLength(1);
  expect(printer.sheets[0]?.text).toMatch(/^Velnora POS\nTestdruck\n={42}\nBezeichnung: Theke\nTyp: network\n/);
});
