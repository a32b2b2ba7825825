import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { alerts, cart, product, startCart, toasts } from '../../../fixtures/cart.ts';
import { setReceiptPrinter } from '../../../fixtures/checkout.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { beginSale } from '../../../fixtures/sale.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock, sleep } from '../../platform/clock.ts';
import { setServiceAddress } from '../../platform/serviceAddress.ts';
import { rememberDrawerSetting } from '../../printing/cashDrawer.ts';
import { setPosReceiptAutoPrintEnabled } from '../../printing/printSwitches.ts';
import { api } from '../../service/api.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { endSplitRound, useSplitRound } from '../../tickets/split/splitRound.ts';
import { bookSale } from '../paying/bookSale.ts';
import { type AfterSale, useAfterSaleStore } from './afterSaleStore.ts';
import { handleGiftReceiptPrint } from './saleGiftReceipt.ts';
import { handleReceiptPrint } from './saleReceipt.ts';
import {
  finishStampPrompt,
  handleGiveStamp,
  handlePagerConfirm,
  handlePaymentSuccess,
  handleReceiptDone,
} from './saleSteps.ts';

const now = useAfterSaleStore.getState;
const initial = useAfterSaleStore.getInitialState();

beforeEach(() => {
  startCart();
  useAfterSaleStore.setState(initial);
  useOfflineQueueStore.setState({ queue: [], failed: [], isOnline: true });
  useAuthStore.setState({ user: { id: 'aylin', name: 'Aylin', restaurant: { name: 'Sonnegg' } } });
});

afterEach(() => setClock());

/** A sale is paid with the shop's printer at hand. */
async function sell(shop: Shop, address: string): Promise<void> {
  setReceiptPrinter(address);
  await beginSale(shop, { onSuccess: handlePaymentSuccess });
  await bookSale();
}

test.for<[remembered: boolean, wanted: boolean, prints: number, pulses: number[]]>([
  [true, true, 1, [1, 1, 1]],
  [false, true, 0, [0, 0, 1]],
  [false, true, 1, [0, 1, 1]],
  [false, true, 2, [0, 2, 2]],
  [false, false, 1, [0, 0, 0]],
])(
  'the drawer opens once: remembered %s, wanted %s, %i receipts',
  async ([remembered, wanted, prints, pulses], { service: { shop, printer } }) => {
    rememberDrawerSetting(null, remembered);
    shop.receiptSettings.openDrawerOnPrint = wanted;
    await sell(shop, printer.address);
    await now().sale?.drawer.ready;
    await vi.waitFor(() => expect(now().sale?.drawer.wanted).toBe(wanted));
    const seen = [printer.drawerPulses];
    for (let print = 0; print < prints; print += 1) await handleReceiptPrint();
    seen.push(printer.drawerPulses);
    handleReceiptDone();
    await vi.waitFor(() => expect([...seen, printer.drawerPulses]).toEqual(pulses));
    expect([printer.sheets.length, now().sale]).toEqual([prints, null]);
  },
);

test.for<[way: string, remembered: boolean]>([
  ['a slow printer', true],
  ['a slow printer', false],
  ['plain TCP', true],
  ['plain TCP', false],
])(
  '%s: whoever presses "Drucken" and "Fertig" at once gets one pulse (remembered: %s)',
  async ([way, remembered], { service: { shop, printer } }) => {
    setClock(quickClock(10));
    shop.sleep = (ms) => sleep(ms);
    printer.hasEpos = way !== 'plain TCP';
    if (printer.hasEpos) await printer.setTrouble('slow', true);
    rememberDrawerSetting(null, remembered);
    await sell(shop, printer.address);
    await vi.waitFor(() => expect(now().sale?.drawer.wanted).toBe(true));
    const drawer = now().sale?.drawer;
    const printing = handleReceiptPrint();
    handleReceiptDone();
    await printing;
    await drawer?.ready;
    // Another pulse would be on its way now.
    await sleep(8000);
    expect([printer.sheets.length, printer.drawerPulses]).toEqual([1, 1]);
    setClock();
  },
);

test('where each sale has its receipt, it comes out by itself, once', async ({ service: { shop, printer } }) => {
  await setPosReceiptAutoPrintEnabled(true);
  await sell(shop, printer.address);
  await vi.waitFor(() => expect(now().isPrinting).toBe(true));
  await vi.waitFor(() => expect([now().isPrinting, printer.sheets.length]).toEqual([false, 1]), { timeout: 10_000 });
  await setPosReceiptAutoPrintEnabled(false);
});

test('a printer that is off says so, until it prints', async ({ service: { shop, printer } }) => {
  rememberDrawerSetting(null, false);
  await sell(shop, printer.address);
  await printer.setTrouble('unplugged', true);
  await handleReceiptPrint();
  expect([toasts(), now().receiptPrinted]).toEqual([['Netzwerkdrucker nicht erreichbar'], false]);

  await handleReceiptPrint();
  await printer.setTrouble('unplugged', false);
  await handleReceiptPrint();
  expect([toasts(), now().receiptPrinted]).toEqual([[], true]);
});

test('a drawer that needs a printer with paper says that it is shut, and opens later', async ({
  service: { shop, printer },
}) => {
  rememberDrawerSetting(null, true);
  shop.receiptSettings.openDrawerOnPrint = true;
  await printer.setTrouble('paperOut', true);
  await sell(shop, printer.address);
  await now().sale?.drawer.ready;
  expect(toasts()).toEqual([expect.stringMatching(/^Die Kassenschublade ist noch zu\.\nDer Drucker hat kein Papier/)]);
  await printer.setTrouble('paperOut', false);
  await vi.waitFor(() => expect(now().sale?.drawer.wanted).toBe(true));
  handleReceiptDone();
  await vi.waitFor(() => expect(printer.drawerPulses).toBe(1));
});

test('stamp, pager and receipt come one after the other', async ({ service: { shop, printer } }) => {
  useAfterSaleStore.setState({ loyaltyActive: true, pagerEnabled: true, pagerApplies: true });
  await sell(shop, printer.address);
  const shown = () => [now().sale?.orderId, now().step];
  const orderId = shop.orders.at(-1)?.id;
  expect(shown()).toEqual([orderId, 'stamps']);
  await handleGiveStamp('999999');
  expect([toasts(), now().step]).toEqual([['Kunde #999999 nicht gefunden'], 'stamps']);

  finishStampPrompt();
  expect(shown()).toEqual([orderId, 'pager']);
  await handlePagerConfirm('07');
  expect(shown()).toEqual([orderId, 'receipt']);
  expect(shop.requests.find(({ url }) => url.endsWith('/pager'))?.body).toEqual({ pagerNumber: '07' });
});

test('a prompt that is answered twice and skipped gives its stamps once, and goes on once', async ({
  service: { shop, printer },
}) => {
  useAfterSaleStore.setState({ loyaltyActive: true });
  await sell(shop, printer.address);
  const steps: unknown[] = [];
  const stopWatching = useAfterSaleStore.subscribe(({ sale, step }) => steps.push(sale && step));
  const email = shop.loyalCustomers[0]?.email ?? '';
  const stamps = Promise.all([handleGiveStamp(email), handleGiveStamp(email)]);
  finishStampPrompt();
  handleReceiptDone();
  await stamps;
  expect([steps, toasts()]).toEqual([['receipt', null], ['Stempel vergeben ✓']]);
  stopWatching();
});

test('the next sale ends the last one, whose papers come out all the same', async ({ service: { shop, printer } }) => {
  await setPosReceiptAutoPrintEnabled(true);
  rememberDrawerSetting(null, true);
  useAfterSaleStore.setState({ loyaltyActive: true });
  for (let guest = 0; guest < 3; guest += 1) await sell(shop, printer.address);
  const numbers = shop.orders.slice(-3).map(({ orderNumber }) => `Bestellung ${orderNumber}`);
  await vi.waitFor(() => expect(printer.sheets).toHaveLength(3), { timeout: 10_000 });
  expect(printer.sheets.map(({ lines }) => lines.find((line) => line.startsWith('Bestellung ')))).toEqual(numbers);
  expect(printer.drawerPulses).toBe(3);
  await setPosReceiptAutoPrintEnabled(false);
});

test('who begins the next sale still reads the change', async ({ service: { shop, printer } }) => {
  await sell(shop, printer.address);
  const { sale } = now();
  useAfterSaleStore.setState({ sale: null });
  await handlePaymentSuccess('o1', { ...sale, changeCents: 2670 } as AfterSale);
  toasts();
  cart().setFulfillmentType('PICKUP');
  expect([now().sale?.orderId, toasts()]).toEqual(['o1', []]);
  cart().setStampEmail('nina.baumann@example.ch');
  expect([now().sale, toasts()]).toEqual([null, ['Rückgeld CHF 26.70']]);
});

test('without network the receipt comes out as ever, but for the number', async ({ service: { shop, printer } }) => {
  await sell(shop, printer.address);
  await handleReceiptPrint();
  const { sale } = now();
  handleReceiptDone();
  cart().setFulfillmentType('PICKUP');
  setServiceAddress('http://127.0.0.1:9');
  await sell(shop, printer.address);
  await handleReceiptPrint();

  const linesOf = (sheet: number) => printer.sheets[sheet]?.lines.filter((line) => line && !line.startsWith('Datum'));
  const number = String(sale?.sold.order.orderNumber);
  expect(linesOf(0)).toContain(`Bestellung ${number}`);
  const withoutNumber = linesOf(0)?.filter((line) => line !== number && !line.startsWith('[Strichcode'));
  const key = `#${now().sale?.sold.queuedAs?.slice(-4)}`;
  expect(linesOf(1)).toEqual(withoutNumber?.map((line) => line.replace(number, key)));
  // Nobody can log the print of an order that has no number yet.
  expect(useOfflineQueueStore.getState().queue.at(-1)?.url).toBe('/pos/orders');
});

test('a gift receipt belongs to the sale of its tap; one without a number proves nothing', async ({
  service: { shop, printer },
}) => {
  rememberDrawerSetting(null, false);
  await sell(shop, printer.address);
  const printing = handleGiftReceiptPrint();
  handleReceiptDone();
  await printing;
  const number = String(shop.orders.at(-1)?.orderNumber);
  expect(printer.sheets[0]?.lines).toEqual(expect.arrayContaining(['GESCHENKBELEG', '1x Weggli', number]));
  expect(printer.sheets[0]?.lines.join()).not.toContain('CHF');

  setServiceAddress('http://127.0.0.1:9');
  await sell(shop, printer.address);
  toasts();
  await handleGiftReceiptPrint();
  expect([toasts(), printer.sheets.length]).toEqual([['Drucken fehlgeschlagen'], 1]);
});

const askForStamps = (orderId: string, stampItems: AfterSale['stampItems']) =>
  useAfterSaleStore.setState({ step: 'stamps', sale: { orderId, stampItems, endPager: () => {} } as AfterSale });

test('stamps that were given although the service reported a fault are given once', async ({ service: { shop } }) => {
  await beginSale(shop, { onSuccess: handlePaymentSuccess });
  const [nina] = shop.loyalCustomers;
  const { stamps = 0 } = nina ?? {};
  const items = [{ categoryId: shop.menu.find(({ isDrink }) => isDrink)?.id ?? null, quantity: 2 }];
  askForStamps('o2', items);
  shop.failures = [{ kind: 'fault', path: '/loyalty/stamp', times: 1 }];
  for (let press = 0; press < 2; press += 1) await handleGiveStamp('nina.baumann@example.ch');
  expect([now().step, nina?.stamps]).toEqual(['receipt', stamps + 2]);
});

test('a stamp that got no clear answer is given once', async ({ service: { shop } }) => {
  await beginSale(shop, { onSuccess: handlePaymentSuccess });
  const guest = shop.loyalCustomers.find(({ email }) => email);
  askForStamps('o1', []);
  shop.failures = [{ kind: 'refuse', status: 504, path: '/loyalty/stamp' }];
  await handleGiveStamp(guest?.email ?? '');
  const { queue } = useOfflineQueueStore.getState();
  expect([queue.map(({ url }) => url), now().step]).toEqual([['/pos/loyalty/stamp'], 'receipt']);
});

test('the next guest of a shared bill is asked, unless staff have begun another sale meanwhile', async ({
  service: { shop },
}) => {
  await beginSale(shop, { goods: [], onSuccess: () => {} });
  const id = shop.orders.find(({ ticketStatus, items }) => ticketStatus === 'SAVED' && items.length > 1)?.id ?? '';
  const finish = () => {
    useAfterSaleStore.setState({ sale: { splitParentId: id, drawer: {}, endPager: () => {} } as AfterSale });
    handleReceiptDone();
  };
  finish();
  await vi.waitFor(() => expect(useSplitRound.getState().rest?.id).toBe(id));
  endSplitRound();

  finish();
  cart().addItem(product('brot', 450), { fromCatalogue: true });
  const asked = () => shop.requests.filter(({ url }) => url.startsWith(`/pos/orders/${id}`));
  await vi.waitFor(() => expect(asked().length).toBeGreaterThan(1));
  await api.get(`/pos/orders/${id}`);
  expect(useSplitRound.getState().rest).toBeNull();
  endSplitRound();

  // Nor while the part that was paid has yet to come off the bill: staff know that already.
  startCart();
  const waiting = {
    id: 'part',
    method: 'PUT',
    url: `/pos/orders/${id}/split-update`,
    data: {},
    createdAt: 0,
    attempts: 0,
  };
  useOfflineQueueStore.setState({ queue: [waiting] });
  const before = asked().length;
  alerts();
  finish();
  await vi.waitFor(() => expect(asked().length).toBeGreaterThan(before));
  await api.get(`/pos/orders/${id}`);
  expect([useSplitRound.getState().rest, alerts()]).toEqual([null, []]);
});
