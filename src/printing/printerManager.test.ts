import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { sunmiPrinter } from '../platform/modules/sunmiPrinter.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { useAuthStore } from '../session/authStore.ts';
import { PrinterManager } from './printerManager.ts';
import type { PrinterConfig } from './printerStore.ts';

const network = (address: string): PrinterConfig => ({
  id: 'p1',
  type: 'network',
  name: 'TM',
  label: 'Theke',
  address,
});

test('a test page comes out of the shop printer', async ({ service: { printer } }) => {
  await PrinterManager.testPrint(network(printer.address));
  expect(printer.sheets).toHaveLength(1);
  expect(printer.sheets[0]?.lines.join('\n')).toMatch(
    /^Velnora POS\nTestdruck\n={42}\nBezeichnung: Theke\nTyp: network\n/,
  );
});

const order: OrderRecord = {
  id: '',
  items: [{ productName: 'Brezel', quantity: 2, unitBasePriceCents: 250, lineGrossCents: 500, note: '' }],
  totalCents: 500,
};
const print = (printer: PrinterConfig, id: string, allowDrawer: boolean) =>
  PrinterManager.printReceipt(
    printer,
    { ...order, id },
    { businessName: 'Sonnegg', receiptSettings: { openDrawerOnPrint: true }, allowDrawer },
  );

test('a receipt opens the drawer only right after the sale, and the service learns what was printed', async ({
  service: { printer, shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const id = shop.orders[0]?.id ?? '';
  await print(network(printer.address), id, false);
  expect(printer.drawerPulses).toBe(0);
  await print(network(printer.address), id, true);
  expect(printer.drawerPulses).toBe(1);

  await printer.setTrouble('unplugged', true);
  await expect(print(network(printer.address), id, true)).rejects.toThrow('Drucken fehlgeschlagen.');
  await expect.poll(() => shop.printLog.length).toBe(3);
  const itemsSnapshot = [
    { productName: 'Brezel', quantity: 2, unitBasePriceCents: 250, lineGrossCents: 500, note: null, optionsText: null },
  ];
  expect(shop.printLog[0]).toMatchObject({ kind: 'RECEIPT', printerName: 'Theke', success: true, itemsSnapshot });
  expect(shop.printLog[2]).toMatchObject({ success: false, errorMessage: expect.stringMatching(/^Drucken fehl/) });
});

test('the drawer of a register with a printer of its own opens after the receipt', async ({ service: _ }) => {
  const done: string[] = [];
  sunmiPrinter.register({
    getPrinterStatus: async () => 'NORMAL',
    printRawData: async (base64) => {
      done.push(atob(base64).includes('\x1bp') ? 'receipt with pulse' : 'receipt');
    },
    openDrawer: async () => {
      done.push('drawer');
      throw new Error('stuck');
    },
  });
  await print({ id: 'p2', type: 'sunmi', name: 'Sunmi', address: 'sunmi-builtin' }, 'o1', true);
  expect(done).toEqual(['receipt', 'drawer']);
});

test('the logo is fetched once, until the settings change', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const fetches = () => shop.requests.filter(({ url }) => url.includes('logo-mono')).map(({ url }) => url);
  PrinterManager.clearLogoCache();
  shop.failures = [{ kind: 'refuse', path: 'logo-mono', times: 1 }];
  expect(await PrinterManager.fetchLogoBitmap('/logo.png')).toBe(null);
  const logo = await PrinterManager.fetchLogoBitmap('/logo.png', 90);
  expect(logo?.data).toHaveLength(48 * (logo?.height ?? 0));
  expect(await PrinterManager.fetchLogoBitmap('/logo.png')).toBe(logo);
  expect(fetches().at(-1)).toMatch(/\?width=384&contrast=90$/);
  PrinterManager.clearLogoCache();
  await PrinterManager.fetchLogoBitmap('/logo.png');
  expect(fetches()).toHaveLength(2);
});
