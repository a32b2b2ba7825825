import { expect, test } from 'vitest';
import type { OrderRecord } from '../../orders/orderRecord.ts';
import { buildReceipt } from './receipt.ts';
import type { ReceiptContent } from './receiptContent.ts';

const content = (order: Partial<OrderRecord>, more: Partial<ReceiptContent> = {}): ReceiptContent => ({
  order: { id: 'o1', ...order },
  businessName: 'Bäckerei-Café Sonnegg',
  address: '',
  phone: '',
  settings: {locationAddress: 'Marktgasse 12\n8400 Winterthur', locationPhone: '+41 52 555 01 20', vatNumber:'CHE-123.456.788'},
  options: {},
  logo: null,
  printedAt: new Date(2026, 2, 5, 18, 5),
  kickDrawer: false,
  ...more,
});
test('x', () => {
  const bytes = buildReceipt(content({
    referenceNumber: '42', ticketNumber:'T-1042', fulfillmentType: 'DINE_IN', tableNumber: 'P12',
    totalCents: 2347, totalGrossCents: 2547, discountCents: 200, couponCode: 'ABCD1234', tipCents: 200,
    items: [
      { productName: 'Schwarzwälder Kirschtorte mit Sahne und Kirschen', quantity: 1, lineGrossCents: 850, taxRatePercent: 8.1, lineTaxCents: 64, optionsText: 'Gross, +Rahm (+CHF 1.00)', note:'ohne Kirschen' },
      { productName: 'Käse', measuredQty: 0.35, unit: 'kg', quantity: 1, lineGrossCents: 1697, taxRatePercent: 2.6, lineTaxCents: 43 },
    ],
    payments: [{ paymentType: { id: 'c', name: 'Bar' }, amountCents: 2345, tipCents: 200, givenCents: 5000 }],
    staffName: 'Sandra',
  }));
  console.log(Buffer.from(bytes).toString('latin1').replace(/\x1b[^\n]{1,2}/g,'~'));
  expect(1).toBe(1);
});
