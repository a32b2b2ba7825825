import { beforeEach, expect } from 'vitest';
import { orderArrives, orderCancelled } from '../../demo/arrivals.ts';
import { chargeOnlineCard } from '../../demo/sales/orders.ts';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { useAuthStore } from '../session/authStore.ts';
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
