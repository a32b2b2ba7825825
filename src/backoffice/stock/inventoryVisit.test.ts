/*
 * Plays a visit to the inventory against the demo shop: searching, movements, the product dialog,
 * returns to a supplier, and labels. A fresh visit is made before each test, and the tests read
 * its stores much as the screen does. Those that talk to the service change the shop's trade
 * before they sign in, as the shop has no warehouse otherwise. Failures are ordered in advance for
 * a path and a number of times, so the next matching request meets them and a later one succeeds.
 */
import { beforeEach, expect } from 'vitest';
import { changeTrade } from '../../../demo/changeTrade.ts';
import { fail } from '../../../demo/requests/failures.ts';
import { HABITS } from '../../../demo/requests/habits.ts';
import { alerts, toasts } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { setLabelPrinterAddress } from '../../printing/labelPrinter.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { createReturnForm } from '../supplierReturns/returnForm.ts';
import { createInventoryVisit, type InventoryVisit } from './inventoryVisit.ts';
import { stockKey } from './stockItem.ts';
import { stockQuery } from './stockVisit.ts';

let visit: InventoryVisit;
/**
 * Reads the list anew at each call, so it can be used inside until. Gives undefined while nothing
 * is loaded, and the first match where several names begin alike.
 */
const named = (name: string) => visit.stock.list.getState().items?.find((item) => item.name.startsWith(name));

beforeEach(() => {
  startPayments();
  visit = createInventoryVisit();
});

// Thirteen digits are asked for as a code, also with spaces around them or one letter in front.
// Two letters in front or only seven digits make it a text search. Blank input adds nothing to the
// query, and "&" is encoded so that it does not start another parameter.
test.each([
  ['7640123450066', false, '?ean=7640123450066'],
  [' a7640123450066 ', false, '?ean=7640123450066'],
  ['1234567', true, '?search=1234567&lowStockOnly=1'],
  ['AB7640123450066', false, '?search=AB7640123450066'],
  [' Ring & Kette', false, '?search=Ring+%26+Kette'],
  [' ', false, ''],
])('"%s" is searched as it was meant', (search, lowOnly, query) => expect(stockQuery(search, lowOnly)).toBe(query));

test('the stock stays in sight while the service fails, and a location without one says so', async ({ service }) => {
  const { shop } = service;
  changeTrade(shop);
  await signIn(shop);
  // Refused before anything was loaded: there is nothing to keep, so items stay null and the
  // failure shows.
  fail(shop, { kind: 'refuse', path: '/pos/wms', times: 1 });
  await visit.stock.loadStock();
  expect(visit.stock.list.getState()).toEqual({ items: null, failed: true });
  await visit.stock.loadStock();
  expect(named('Panzerkette')).toMatchObject({ quantity: 3.75, unit: 'm', reorderPoint: 5 });

  // The same refusal after a good load. The items must stay, and a service that fails must not
  // pass for a location without a warehouse.
  fail(shop, { kind: 'refuse', path: '/pos/wms', times: 1 });
  await visit.stock.loadStock();
  expect(named('Panzerkette')).toBeTruthy();
  expect(visit.warehouse.getState().noWarehouse).toBe(false);
  // Changing the trade again takes the warehouse away, and the third change brings it back.
  // Loading the movements is then enough to clear the flag, as both tabs share it.
  changeTrade(shop);
  await visit.stock.loadStock();
  expect(visit.warehouse.getState().noWarehouse).toBe(true);
  changeTrade(shop);
  await visit.movements.loadMovements();
  expect(visit.warehouse.getState().noWarehouse).toBe(false);
});

test('movements of other days never stand for those that could not be loaded, nor print', async ({ service }) => {
  const { shop, printer } = service;
  changeTrade(shop);
  await signIn(shop);
  usePrinterStore.setState({ printers: [{ id: 'p', type: 'network', name: 'Bon', address: printer.address }] });
  const { movements } = visit;
  await movements.loadMovements();
  // The first range has loaded and the next one is refused. Unlike the stock, the old movements
  // must go, since they would stand under the wrong dates; with items null, printing sends no
  // sheet.
  fail(shop, { kind: 'refuse', path: '/pos/wms', times: 1 });
  movements.changeRange({ key: '30d' });
  await until(() => expect(movements.list.getState()).toEqual({ items: null, failed: true }));
  await movements.printMovements();
  expect(printer.sheets).toHaveLength(0);

  movements.changeRange({ key: 'custom' });
  // Has the right form, but April ends on the 30th, so it is turned down as an invalid date.
  movements.changeRange({ fromText: '31.4.2026', toText: '1.5.2026' });
  movements.confirmRange();
  expect(alert()?.text).toBe('Ungültiges Datum — Format TT.MM.JJJJ');
  // Typed the wrong way round. The range is put in order, not refused, and the printed sheet names
  // 2020 before 2030.
  movements.changeRange({ fromText: '1.1.2030', toText: '1.1.2020' });
  movements.confirmRange();
  await until(() => expect(movements.list.getState().items?.length).toBeGreaterThan(30));
  await movements.printMovements();
  expect(printer.sheets[0]?.lines).toContain('Zeitraum: 2020-01-01 - 2030-01-01');
});

test('a product dialog that was closed or left for another product takes no late answer', async ({ service }) => {
  const { shop } = service;
  changeTrade(shop);
  await signIn(shop);
  await visit.stock.loadStock();
  const [watch, pearls] = [named('Armbanduhr'), named('Perlencollier')];
  if (!watch || !pearls) throw new Error('not in stock');
  // The answer for the watch takes 300 ms, so it arrives after the dialog has moved on to the
  // pearls.
  fail(shop, { kind: 'slow', path: 'productId=armbanduhr', ms: 300 });
  visit.product.open(watch);
  visit.product.open(pearls);
  const { getState } = visit.product.store;
  await until(() => expect(getState()).toMatchObject({ locationsLoading: false, movementsLoading: false }));
  // Waits longer than the slow answer needs. Without this the test would end before the late
  // answer could overwrite the locations of the pearls.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(getState().locations.map(({ quantity }) => quantity)).toEqual([3, 2]);
});

// Runs once for each way in which the service may treat a key that it already knows; the outcome
// for staff and stock has to be the same.
test.for(HABITS.knownKey)(
  'a return without an answer is only sent again as it is, and leaves the stock once, where a known key %s',
  async (knownKey, { service }) => {
    const { shop } = service;
    shop.habits.knownKey = knownKey;
    changeTrade(shop);
    await signIn(shop);
    await visit.stock.loadStock();
    const pearls = named('Perlencollier');
    if (!pearls) throw new Error('not in stock');
    const form = createReturnForm();
    visit.returns.openForm();
    // Each call sends the same form again, with one function for a booked return and one for stock
    // that may have changed.
    const send = () => form.submit(visit.returns.onReturnBooked(1), visit.returns.onStockChanged);
    form.add(pearls);
    // The same item again raises the quantity of its line to 2 and adds no second line.
    form.add(pearls);
    form.chooseSupplier('etui');

    // The answer is lost, so nobody can tell whether the return was booked. The form is then
    // marked unclear and locked: the attempt to add a piece leaves the quantity at 2, as another
    // content could be booked besides the first.
    fail(shop, { kind: 'lost', path: 'POST /pos/wms/supplier-returns', times: 1 });
    await send();
    expect(alerts()).toEqual(['Fehler']);
    form.more(stockKey(pearls));
    expect(form.store.getState()).toMatchObject({ unclear: true, lines: [{ quantity: 2 }] });
    await send();
    expect(alert()?.text).toBe('Rücksendeschein SR-301 wurde gebucht. Der Beleg wird gedruckt.');
    press('OK');
    // Two sendings, one return. The stock confirms it below: a second booking would have taken two
    // more pieces.
    expect(shop.supplierReturns).toHaveLength(1);
    expect(visit.returns.store.getState().form).toBeNull();
    await until(() => expect(named('Perlencollier')?.quantity).toBe(1));
  },
);

test('sizes go back one by one, and the slip names them; the service counts the product', async ({
  service: { shop, printer },
}) => {
  changeTrade(shop);
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  await visit.stock.loadStock();
  const form = createReturnForm();
  // Three pieces in two sizes. The form keeps a line for each size and the slip prints 1 and 2,
  // while the service gets a single item for the product with the sum of 3.
  for (const size of ['52', '56', '56']) {
    const ring = named(`Trauring Gold, Weite ${size}`);
    if (ring) form.add(ring);
  }
  form.chooseSupplier('etui');
  await form.submit(visit.returns.onReturnBooked(null), () => {});
  expect(shop.supplierReturns[0]?.items).toMatchObject([{ name: 'Trauring Gold', quantity: 3 }]);
  const sizes = /Weite 52 \(\d+\)\s+Menge: 1\s+Trauring Gold, Weite 56 \(\d+\)\s+Menge: 2/;
  // The pattern runs across line breaks, so it also checks that size 52 with its quantity comes
  // right before size 56.
  await until(() => expect(printer.sheets.map(({ lines }) => lines.join('\n')).join()).toMatch(sizes));
  press('OK');
});

test('labels go out in one job, and a printer that is off keeps the dialog open', async ({ service }) => {
  const { shop, labelPrinter } = service;
  changeTrade(shop);
  await signIn(shop);
  await visit.stock.loadStock();
  const pearls = named('Perlencollier');
  if (!pearls) throw new Error('not in stock');
  const { labels } = visit;
  labels.open(pearls);
  // Twelve steps up end at 10, the most that one job takes; the count is checked further down.
  for (let more = 0; more < 12; more += 1) labels.more();
  // No address is set for a label printer yet, so an alert answers and nothing is printed.
  await labels.printLabels();
  expect(alerts()).toEqual(['Etikettendrucker']);

  await setLabelPrinterAddress(labelPrinter.address);
  // With an address but no printer behind it, the dialog must keep its count and be free for
  // another try.
  labelPrinter.switchOff();
  await labels.printLabels();
  expect(toasts().at(-1)).toBe('Netzwerkdrucker nicht erreichbar');
  expect(labels.store.getState()).toMatchObject({ count: 10, busy: false });
  await labelPrinter.switchOn();
  // Two presses at the same moment. The printer may get 10 labels and not 20, so the second call
  // has to give way while the first is under way.
  await Promise.all([labels.printLabels(), labels.printLabels()]);
  expect(toasts().at(-1)).toBe('Etiketten an den Drucker gesendet.');
  expect(labelPrinter.labels).toHaveLength(10);
  // Only a job that went through clears the item, which closes the dialog.
  expect(labels.store.getState().item).toBeNull();
});
