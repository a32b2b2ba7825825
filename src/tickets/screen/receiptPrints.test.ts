import { expect } from 'vitest';
import { signIn } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { doReprintReceipt } from './receiptPrints.ts';

test('a receipt is whole when it prints again without network; a printer that is off says so in words', async ({
  service: { shop, printer },
}) => {
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  useNoticeStore.setState({ alerts: [] });
  useOfflineQueueStore.setState({ isOnline: true });
  await lastReceiptSettings();
  shop.failures = [{ kind: 'unreachable' }];
  const receipt = { id: 'o1', orderNumber: 'POS-7', totalCents: 500 };
  await doReprintReceipt(receipt, null);
  expect(printer.sheets[0]?.lines.join('\n')).toContain(shop.receiptSettings.vatNumber);
  await printer.setTrouble('unplugged', true);
  await doReprintReceipt(receipt, null);
  const texts = useNoticeStore.getState().alerts.map(({ text }) => text);
  expect(texts).toEqual(['Bon drucken', 'Netzwerkdrucker nicht erreichbar']);
});
