import { expect } from 'vitest';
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
  const receipt = { id: 'o1', orderNumber: 'POS-7', totalCents: 500 };
  await doReprintReceipt(receipt, null);
  expect(printer.sheets[0]?.lines.join('\n')).toContain(shop.receiptSettings.vatNumber);
  await printer.setTrouble('unplugged', true);
  await doReprintReceipt(receipt, null);
  const { alerts, toasts } = useNoticeStore.getState();
  expect([...alerts, ...toasts].map(({ text }) => text)).toEqual(['Bon drucken', 'Netzwerkdrucker nicht erreichbar']);
});
