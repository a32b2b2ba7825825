/*
 * Checks the printer wizard through its store, without rendering anything. The first test feeds
 * typed addresses and ports to buildPrinterToSave, the second follows found printers through
 * testing, going back and saving.
 */
import { beforeEach, expect, vi } from 'vitest';
import { alerts } from '../../../fixtures/cart.ts';
import { signIn, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { createPrinterWizard } from './printerWizard.ts';

// The printer store is shared by the tests, and both the default label and the check for
// duplicates depend on the printers in it.
beforeEach(() => usePrinterStore.setState({ printers: [], selectedPrinter: null }));

// The third value is either the joined address or the names of the fields that must show an error.
// "515 LPR" passes as 515 because parsing stops at the first character that is no digit.
test.for([
  ['10.0.0.7', '9100', '10.0.0.7:9100'],
  [' 0.255.10.1 ', '515 LPR', '0.255.10.1:515'],
  ['192.168.01.5', '65535', 'ip'],
  ['192.168.1.256', '65536', 'ip port'],
  ['192.168.1', '', 'ip port'],
  ['1.2.3.4', '0', 'port'],
])('typed: %s, port %s', async ([ip = '', port = '', expected]) => {
  const wizard = createPrinterWizard(() => {}).getState;
  await wizard().onChooseConnection('manual');
  wizard().typeIp(ip);
  wizard().typePort(port);
  const printer = wizard().buildPrinterToSave();
  const { ipError, portError } = wizard();
  expect(printer?.address ?? [ipError && 'ip', portError && 'port'].filter(Boolean).join(' ')).toBe(expected);
  // With an empty printer list the default label counts 0 + 1.
  if (printer) expect(printer).toMatchObject({ label: 'Printer 1', name: `Network (${expected})` });
});

test('only the test of the printer at hand counts', async ({ service: { kitchenPrinter, shop } }) => {
  await signIn(shop);
  const close = vi.fn();
  const wizard = createPrinterWizard(close).getState;
  const found = { type: 'network', name: 'TM', address: kitchenPrinter.address } as const;
  wizard().pickFound(found);
  // Not awaited on purpose: going back must happen while the page is still printing.
  const late = wizard().handleTest();
  expect(wizard().testState).toBe('running');
  wizard().back();
  wizard().pickFound({ ...found, address: '127.0.0.99:9100' });
  await late;
  // The page did come out, but its result must not mark the second printer as tested.
  expect([kitchenPrinter.sheets.length, wizard().testState]).toEqual([1, 'idle']);

  wizard().back();
  wizard().pickFound(found);
  wizard().toggleRole('kitchen');
  wizard().toggleCategory('warme-kueche');
  // Taking the role away again keeps the category, which the saved printer is expected to have.
  wizard().toggleRole('kitchen');
  await wizard().handleTest();
  expect(wizard().testState).toBe('ok');
  wizard().handleSave();
  expect(close).toHaveBeenCalledOnce();
  await until(() => expect(shop.printers.at(-1)).toMatchObject({ label: 'TM', categoryIds: ['warme-kueche'] }));
  // The same address is now registered, so picking it only raises an alert.
  wizard().pickFound(found);
  expect(alerts()).toHaveLength(1);
});
