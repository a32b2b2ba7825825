/*
 * Sends two gift receipts through `PrinterManager` to the printer of the fixture and reads back
 * the sheets that came out. The first order has an id from the shop, so its QR code holds the link
 * and a copy reaches the archive. The second differs only in its id and shows the fallback to the
 * order number.
 */
import { expect } from 'vitest';
import { setShop } from '../../../fixtures/paper.ts';
import { test } from '../../../fixtures/shop.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { PrinterManager } from '../printerManager.ts';

const request = { businessName: 'Sonnegg', receiptSettings: null, staffName: 'Luca' };

test('a gift receipt leads to the receipt, and tells no price', async ({ service: { shop, printer } }) => {
  setShop('de');
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  // Each option is a case of its own: a price in brackets is cut off with or without the plus,
  // "(+CHF 1.00)" leaves nothing to print, and "10% Rabatt" and "-CHF 2.00" are dropped whole.
  const order: OrderRecord = {
    id: shop.orders[0]?.id ?? '',
    orderNumber: 'POS-1009',
    referenceNumber: '42',
    totalCents: 4950,
    items: [
      {
        productName: 'Pralinen "Şeker"',
        quantity: 2,
        lineGrossCents: 3800,
        optionsText: 'Gross (+CHF 2.00), +Schleife ( CHF 1.50), ohne Nüsse, 10% Rabatt, (+CHF 1.00), -CHF 2.00',
      },
      { productName: 'Gruyère', quantity: 1, measuredQty: 0.345, unit: 'kg', serialNumber: 'A-77' },
    ],
  };
  const target = { id: 'p', type: 'network' as const, name: 'Theke', address: printer.address };
  await PrinterManager.printGiftReceipt(target, order, request);
  const paper = printer.sheets[0]?.lines ?? [];
  expect(paper.slice(paper.indexOf('-'.repeat(42)) + 1).filter(Boolean)).toEqual([
    '2x Pralinen "Seker"',
    '  Gross',
    '  +Schleife',
    '  ohne Nüsse',
    '0.345 kg Gruyère',
    '  SN: A-77',
    '-'.repeat(42),
    `[QR ${shop.url}/receipt/${order.id}]`,
    'Gilt als Umtausch-/Garantienachweis.',
    '[Strichcode POS-1009]',
    'POS-1009',
  ]);
  expect(paper.find((line) => line.startsWith('Bestellung:'))).toMatch(/ #42$/);
  // Printing does not wait for the archive, so the copy may arrive after the call has returned.
  await expect
    .poll(() => shop.receiptArchive)
    .toMatchObject([{ orderId: order.id, receiptType: 'GIFT', receiptNumber: 'GIFT-POS-1009', staffName: 'Luca' }]);

  // The service does not know the order: its number has to do.
  await PrinterManager.printGiftReceipt(target, { ...order, id: 'unknown' }, request);
  expect(printer.sheets[1]?.lines).toContain('[QR POS-1009]');
});
