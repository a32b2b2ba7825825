import { expect } from 'vitest';
import { alerts } from '../../../fixtures/cart.ts';
import { until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { host, useHostFunctions } from '../../platform/host.ts';
import { storage } from '../../platform/storage.ts';
import { createSettingsStore } from '../settingsStore.ts';

test('what is switched before it was read stays so, and the rest is as stored', async ({ service: _ }) => {
  await storage.set('pos_auto_print_kiosk', 'true');
  await storage.set('pos_print_park_receipt', 'true');
  await storage.set('pos_label_printer_address', '10.0.0.8');
  const settings = createSettingsStore().getState;
  const loading = settings().loadPrintSettings();
  settings().changePrintSwitch('parkReceipt', false);
  await loading;
  expect(settings()).toMatchObject({
    printSwitches: { kiosk: true, online: false, parkReceipt: false, paidReceipt: true, merchantCopy: false },
    labelPrinterAddress: '10.0.0.8',
    allergensMode: 'hint',
  });
  settings().changeLabelPrinter(' 10.0.0.9 ');
  await until(async () => expect(await storage.get('pos_label_printer_address')).toBe('10.0.0.9'));
  expect(await storage.get('pos_print_park_receipt')).toBe('false');
});

test('option names that the device cannot keep are told', async ({ service: _ }) => {
  useHostFunctions({ ...host(), write: () => Promise.reject(new Error('disk full')) });
  const settings = createSettingsStore().getState;
  settings().changePrintSwitch('kitchenGroupNames', false);
  settings().changePrintSwitch('kiosk', false);
  await until(() => expect(alerts()).toEqual(['Fehler']));
  expect(settings().printSwitches.kitchenGroupNames).toBe(false);
});
