import { afterEach, beforeEach, expect } from 'vitest';
import { orderArrives, orderCancelled } from '../../demo/arrivals.ts';
import type { PrinterDevice } from '../../demo/printer/device.ts';
import type { Shop } from '../../demo/shop.ts';
import { addsToTable, opensTable } from '../../demo/staff/handheld.ts';
import { alert, press, signIn, until } from '../../fixtures/checkout.ts';
import { test } from '../../fixtures/shop.ts';
import { type Clock, setClock } from '../platform/clock.ts';
import { useNoticeStore } from '../platform/notices.ts';
import { hearOfChange } from '../printing/kitchen/othersTickets.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { setAutoPrintChannelEnabled } from '../printing/printSwitches.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import { maybeAutoPrintIncomingOrder } from './autoPrint.ts';

/** Nobody parks the ticket here, so there is nothing to wait for. */
const withoutParking: Clock = {
  now: Date.now,
  random: Math.random,
  after: (ms, run) => {
    const timer = setTimeout(run, ms === 4000 ? 0 : ms);
    return () => clearTimeout(timer);
  },
};

beforeEach(() => {
  setClock(withoutParking);
  useNoticeStore.setState(useNoticeStore.getInitialState());
  useAuthStore.setState({ user: { id: 'aylin', name: 'Aylin', restaurant: { name: 'Sonnegg' } }, isLoggedIn: true });
});
afterEach(() => {
  setClock();
  useFeaturesStore.getState().reset();
});

async function prepare(shop: Shop): Promise<void> {
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  for (const channel of ['kiosk', 'quindle', 'online'] as const) await setAutoPrintChannelEnabled(channel, true);
}

/** "1x Tagessuppe" and what stands above it, bon by bon. */
const bonsOf = ({ sheets }: PrinterDevice): string[] =>
  sheets.map(({ lines }) =>
    lines.flatMap((line) => /NACHBESTELLUNG|Kopie|GANG \d|\d+x .*/.exec(line)?.[0].trim() ?? []).join(', '),
  );

test('an order from outside reaches the kitchen once, however often it is announced', async ({
  service: { shop, kitchenPrinter, barPrinter },
}) => {
  await prepare(shop);
  const kiosk = orderArrives(shop, { source: 'KIOSK' }, { tagessuppe: 2, espresso: 1 });
  await Promise.all([maybeAutoPrintIncomingOrder(kiosk), maybeAutoPrintIncomingOrder(kiosk)]);
  await maybeAutoPrintIncomingOrder(kiosk);
  const unpaid = orderArrives(shop, { source: 'QR', paymentIntentId: undefined }, { tagessuppe: 1 });
  await maybeAutoPrintIncomingOrder(unpaid);
  const cancelled = structuredClone(orderArrives(shop, { source: 'KIOSK' }, { tagessuppe: 1 }));
  for (const order of shop.orders) if (order.id === cancelled.id) orderCancelled(shop, order);
  await maybeAutoPrintIncomingOrder(cancelled);
  await setAutoPrintChannelEnabled('kiosk', false);
  await maybeAutoPrintIncomingOrder(orderArrives(shop, { source: 'KIOSK' }, { tagessuppe: 1 }));
  expect([bonsOf(kitchenPrinter), bonsOf(barPrinter)]).toEqual([['2x Tagessuppe'], ['1x Espresso']]);
});

test.for([
  { by: 'a handheld', source: 'POS_TICKET' },
  { by: 'this register', source: 'POS' },
] as const)(
  'of a table that $by has opened, the kitchen gets what a handheld adds, and later courses when the bill is paid',
  async ({ source }, { service: { shop, kitchenPrinter } }) => {
    await prepare(shop);
    const features = { ...useFeaturesStore.getState().features, coursePrintSplit: true, coursesEnabled: true };
    useFeaturesStore.setState({ ok: true, features });
    const ticket = opensTable(shop, [
      ['tagessuppe', 2, 1],
      ['aelplermagronen', 2, 2],
    ]) as OrderRecord;
    await maybeAutoPrintIncomingOrder(ticket);
    ticket.source = source;
    addsToTable(shop, [['tagessuppe', 1, 1]]);
    await hearOfChange(ticket.id, 'handheld');
    await hearOfChange(ticket.id, 'handheld');
    expect(bonsOf(kitchenPrinter)).toEqual(['GANG 1, 2x Tagessuppe', 'GANG 1, NACHBESTELLUNG, 1x Tagessuppe']);
    Object.assign(ticket, { status: 'COMPLETED', ticketStatus: 'PAID' });
    await hearOfChange(ticket.id, 'handheld');
    expect(bonsOf(kitchenPrinter).slice(2)).toEqual(['GANG 2, 2x Älplermagronen']);
  },
);

test('a bon that did not print is printed again where it failed', async ({
  service: { shop, kitchenPrinter, barPrinter },
}) => {
  await prepare(shop);
  await kitchenPrinter.setTrouble('paperOut', true);
  await maybeAutoPrintIncomingOrder(orderArrives(shop, { source: 'KIOSK' }, { tagessuppe: 1, espresso: 1 }));
  expect(alert()?.text).toMatch(/^Bon ORD-\d+: .* \(Küche\)/);
  await kitchenPrinter.setTrouble('paperOut', false);
  press('Erneut drucken');
  await until(() => expect(bonsOf(kitchenPrinter)).toEqual(['1x Tagessuppe']));
  expect([bonsOf(barPrinter), alert()]).toEqual([['1x Espresso'], undefined]);
});
