import { beforeEach, expect, vi } from 'vitest';
import { orderArrives, orderCancelled } from '../../demo/arrivals.ts';
import { addPayments, chargeOnlineCard } from '../../demo/sales/orders.ts';
import { paymentTypes } from '../../demo/sales/paymentTypes.ts';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { waitForAutoPrint } from '../printing/printMemories.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { receiveOrderUpdate } from './incomingOrders.ts';
import { maybeAutoPrintPaidReceipt } from './paidReceiptPrint.ts';

beforeEach(() => useAuthStore.setState({ user: { id: 'aylin', name: 'Aylin', restaurant: { name: 'Sonnegg' } } }));

test('a guest who pays online gets one receipt, and none for what is not paid or was cancelled', async ({
  service: { shop, printer },
}) => {
  usePrinterStore.setState({ printers: shop.printers as never });
  const order = orderArrives(shop);
  await maybeAutoPrintPaidReceipt(order);
  expect(printer.sheets).toHaveLength(0);
  chargeOnlineCard(shop, order);
  await Promise.all([maybeAutoPrintPaidReceipt(order), maybeAutoPrintPaidReceipt(order)]);
  await maybeAutoPrintPaidReceipt(order);
  expect(printer.sheets.map(({ lines }) => lines.join('\n'))).toEqual([expect.stringContaining(order.orderNumber)]);

  const cancelled = orderArrives(shop, { source: 'KIOSK' });
  orderCancelled(shop, cancelled);
  await maybeAutoPrintPaidReceipt(cancelled);
  const printedBefore = orderArrives(shop, { source: 'KIOSK' });
  await storage.set('pos_auto_receipt_printed_v1', JSON.stringify({ [printedBefore.id]: Date.now() }));
  await maybeAutoPrintPaidReceipt(printedBefore);
  expect(printer.sheets).toHaveLength(1);
});

test('a receipt that did not print comes with the next news of its order', async ({ service: { shop, printer } }) => {
  usePrinterStore.setState({ printers: shop.printers as never });
  const order = orderArrives(shop, { source: 'KIOSK' });
  await printer.setTrouble('paperOut', true);
  await maybeAutoPrintPaidReceipt(order);
  await printer.setTrouble('paperOut', false);
  await maybeAutoPrintPaidReceipt(order);
  expect(printer.sheets).toHaveLength(1);
});

test('an update prints a receipt when the guest has paid online just then, and for nothing else', async ({
  service: { shop, printer },
}) => {
  usePrinterStore.setState({ printers: shop.printers as never });
  const unpaid = { source: 'QR', paymentMethod: 'at_store' } as const;
  const [atTill, online] = [orderArrives(shop, unpaid), orderArrives(shop, unpaid)];
  const paidBefore = orderArrives(shop, { source: 'KIOSK' });
  useOrdersStore.setState({ qrOrders: structuredClone([atTill, online, paidBefore]) });

  const [paymentType] = paymentTypes.filter(({ isCash }) => isCash);
  const about = { id: 'p1', createdAt: '', tipCents: 0, cashierUserId: 'aylin', paymentTypeId: '' };
  if (paymentType) addPayments(shop, atTill, [{ ...about, amountCents: atTill.totalCents, paymentType }]);
  paidBefore.status = 'COMPLETED';
  online.paymentIntentId = 'paid';
  chargeOnlineCard(shop, online);
  for (const order of [atTill, paidBefore, online]) receiveOrderUpdate(structuredClone(order));
  await vi.waitFor(() => expect(printer.sheets.length).toBeGreaterThan(0));
  for (const { id } of [atTill, paidBefore, online]) await waitForAutoPrint(id);
  expect(printer.sheets.map(({ lines }) => lines.join('\n'))).toEqual([expect.stringContaining(online.orderNumber)]);
});
