import { expect } from 'vitest';
import { toasts } from '../../../fixtures/cart.ts';
import { signIn } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { doReprintReceipt } from './receiptPrints.ts';

test('a receipt is whole when it prints again without network; a printer that is off says so in words', async ({
  service: { shop, printer },
}) => {
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  useNoticeStore.setState({ alerts: [] });
  useOfflineQueueStore.setState({ isOnline: true });
  await storage.set('pos_receipt_settings_v1', JSON.stringify(shop.receiptSettings));
  shop.failures = [{ kind: 'unreachable' }];
  const receipt = { id: 'o1', orderNumber: 'POS-7', totalCents: 500, createdAt: '2026-02-27T12:00:00Z' };
  await doReprintReceipt(receipt, null);
  const paper = printer.sheets[0]?.lines.join('\n');
  expect(paper).toContain(shop.receiptSettings.vatNumber);
  expect(paper).toMatch(/Nachdruck, verkauft am: +27\.02\.2026/);
  await printer.setTrouble('unplugged', true);
  await doReprintReceipt(receipt, null);
  expect(toasts()).toEqual(['Bon gedruckt', 'Netzwerkdrucker nicht erreichbar']);
});
