import { beforeEach, expect, test } from 'vitest';
import { setShop } from '../../../fixtures/paper.ts';
import { getTranslation } from '../../i18n/texts.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { padColumns, sepLine } from '../escposBuilder.ts';
import { buildReceiptLines, type ReceiptLine } from './receiptLines.ts';

/** A line as it reads, with its look in brackets. */
function readLine(line: ReceiptLine): string {
  switch (line.kind) {
    case 'text':
    case 'columns': {
      const look = [line.bold && 'bold', 'center' in line && line.center && 'center', line.size].filter(Boolean);
      const content = line.kind === 'text' ? line.text : padColumns(line.left, line.right);
      return look.length > 0 ? `${content} [${look.join(' ')}]` : content;
    }
    case 'separator':
      return sepLine(line.char);
    case 'blank':
      return '';
    case 'logo':
      return `[logo ${line.url}]`;
    default:
      return `[${line.kind} ${line.data}]`;
  }
}

const preview = (order: Partial<OrderRecord>): string =>
  buildReceiptLines(
    { id: 'o1', createdAt: '2026-03-05T18:05:00', ...order },
    {
      restaurantName: 'Café Sonnegg',
      restaurantAddress: '',
      restaurantPhone: '052 555 01 20',
      receiptSettings: {
        logoUrl: '/logo.svg',
        locationAddress: ' Marktgasse 12 \n\n8400 Winterthur',
        vatNumber: 'CHE-1',
      },
      t: (key, parameters) => getTranslation('de', key, parameters),
    },
  )
    .map(readLine)
    .join('\n');

const line = (productName: string, lineGrossCents: number, more: OrderLine = {}): OrderLine => ({
  productName,
  quantity: 1,
  lineGrossCents,
  ...more,
});

beforeEach(() => setShop('de'));

test('a dinner in courses, paid in cash', async () => {
  const dinner = preview({
    referenceNumber: '42',
    orderNumber: 'POS-1009',
    ticketPaidAt: '2026-03-05T20:30:00',
    tableNumber: '12',
    fulfillmentType: 'DINE_IN',
    couponCode: 'GUT-AB12',
    discountCents: 1000,
    tipCents: 150,
    totalCents: 6652,
    items: [
      line('Rindsfilet', 4850, { course: 2, optionsText: 'Medium, +Sauce (+CHF 3.50)', note: 'ohne Salz' }),
      line('Espresso', 902, { taxRatePercent: 2.6, lineTaxCents: 23 }),
      line('Tagessuppe', 1900, { course: 1, taxRatePercent: 8.1, lineTaxCents: 142 }),
    ],
    payments: [{ paymentType: { id: 'cash', name: 'Bargeld' }, amountCents: 6650, tipCents: 150, givenCents: 10000 }],
    staffName: 'Luca',
  });
  await expect(dinner).toMatchFileSnapshot('previews/dinner.txt');
});

test('a delivery that is not paid yet', async () => {
  const delivery = preview({
    orderNumber: 'ORD-5001',
    fulfillmentType: 'DELIVERY',
    paymentMethod: 'at_store',
    customerPhone: '079 555 01 02',
    deliveryAddress: 'Kirchweg 5, 8400 Winterthur',
    note: 'Klingel defekt',
    items: [line('Pizza', 1750)],
    totalCents: 1750,
  });
  await expect(delivery).toMatchFileSnapshot('previews/delivery.txt');
});

test.each<[string, Partial<OrderRecord>, string[], string[]]>([
  ['rounded up', { totalCents: 1234 }, ['+CHF 0.01', 'CHF 12.35 [bold double]'], []],
  ['rounded down', { totalCents: 1232 }, [' CHF -0.02', 'CHF 12.30 [bold double]'], []],
  ['not rounded', { totalCents: 1235 }, ['CHF 12.35'], ['Rundung']],
  [
    'an invoice',
    { totalCents: 100, paymentMethod: 'invoice' },
    [`${sepLine('=')}\nZahlung per Rechnung — Zahlungsziel 30 Tage [bold center]\n${sepLine('=')}`],
    ['NICHT BEZAHLT'],
  ],
  ['a short voucher code', { couponCode: 'ABC', discountCents: 100 }, ['Gutschein …ABC:', 'Bezahlt (Gutschein)'], []],
  ['a delivery to nowhere, without a number', { fulfillmentType: 'DELIVERY' }, ['Lieferung'], ['[qr', '[barcode']],
  [
    'used goods',
    { totalTaxCents: 90, items: [line('Uhr', 25000, { marginSchemeApplied: true, taxRatePercent: 8.1 })] },
    ['Margenbesteuerung'],
    ['inkl. MwSt'],
  ],
])('%s', (_name, order, shown, missing) => {
  const text = preview(order);
  for (const part of shown) expect(text).toContain(part);
  for (const part of missing) expect(text).not.toContain(part);
});
