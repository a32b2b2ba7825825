/*
 * Checks the receipt as readable text, from the order down to the printed line. Three whole
 * papers, in German, French and Italian, are compared with snapshots, and a table of small orders
 * checks single lines for rounding, tips, change, points and long texts. The last tests cover a
 * location without tax and an order with unreadable values. All but that last order go straight to
 * `buildReceipt` by way of the helper `receipt`.
 */
import { beforeEach, expect, test } from 'vitest';
import { readable, setShop } from '../../../fixtures/paper.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrder } from '../../service/orders/readOrder.ts';
import { buildReceipt } from './receipt.ts';
import type { ReceiptContent } from './receiptContent.ts';

/**
 * Fills in what a test leaves out. `more` replaces whole fields and does not merge them: a test
 * that passes `options` gives all the options there are. The fixed time keeps the snapshots the
 * same on each run.
 */
function receipt(order: Partial<OrderRecord>, more: Partial<ReceiptContent> = {}): string {
  const content: ReceiptContent = {
    order: { id: 'o1', ...order },
    businessName: 'Café Sonnegg',
    address: '',
    phone: '',
    settings: {},
    options: {},
    logo: null,
    printedAt: new Date(2026, 2, 5, 18, 5),
    kickDrawer: false,
  };
  return readable(buildReceipt({ ...content, ...more }));
}

// Sets German anew before each test, so the French and Italian ones do not carry over to those
// after them.
beforeEach(() => setShop('de'));

const line = (productName: string, quantity: number, lineGrossCents: number, more: OrderLine = {}): OrderLine => ({
  productName,
  quantity,
  lineGrossCents,
  ...more,
});

test('a restaurant bill in German', async () => {
  // The courses come as 2, none and 1, so the paper has to put the lines in another order than the
  // input. The note holds an escape character, which a printer would take for the start of a
  // command. The lines add up to 4850 + 1100 + 1700 = 7650, and the total of 6652 is paid as 6650,
  // with a tip of 350 out of 10000 given.
  const bill = receipt(
    {
      referenceNumber: '42',
      orderNumber: 'POS-1009',
      ticketNumber: 'T-104',
      tableNumber: 'P12',
      fulfillmentType: 'DINE_IN',
      customerName: 'Frau Çelik',
      customerPhone: '079 555 01 02',
      items: [
        line('Rindsfilet mit Kräuterbutter und Pommes frites', 1, 4850, {
          course: 2,
          taxRatePercent: 8.1,
          lineTaxCents: 340,
          optionsText: 'Medium, +Pfeffersauce (+CHF 3.50)',
          note: 'ohne\u001bp0Salz',
        }),
        line('Mineralwasser 5dl', 2, 1100, { taxRatePercent: 8.1, lineTaxCents: 77 }),
        line('Tagessuppe', 2, 1700, { course: 1, taxRatePercent: 8.1, lineTaxCents: 119 }),
      ],
      totalGrossCents: 7650,
      discountCents: 1000,
      couponCode: 'GUT-2026-AB12',
      tipCents: 350,
      totalCents: 6652,
      payments: [{ paymentType: { id: 'cash', name: 'Bargeld' }, amountCents: 6650, tipCents: 350, givenCents: 10000 }],
      staffName: 'Luca',
    },
    {
      settings: {
        locationAddress: ' Marktgasse 12 \r\n\r\n8400 Winterthur',
        locationPhone: '052 555 01 20',
        bonHeader: 'Montag geschlossen',
        vatNumber: 'CHE-123.456.788 MWST',
        taxInformation: 'Sonnegg GmbH',
      },
      options: { staffName: 'Sandra', voucherRemainingCents: 0 },
      logo: { width: 16, height: 2, data: new Uint8Array([65, 66, 67, 68]) },
      kickDrawer: true,
    },
  );
  await expect(bill).toMatchFileSnapshot('receipts/restaurant.txt');
});

test('a shop receipt in French, partly refunded', async () => {
  setShop('fr', { businessMode: 'retail' });
  // One of two knives went back, hence 1290 of 2580. The lines make 28615, less 500 for points
  // 28115, which is also what the card paid, while the order says 28113: the difference of 2 is
  // rounding. The customer card ends below zero, which needs its minus sign before the currency.
  const sale = receipt(
    {
      orderNumber: 'POS-2001',
      fulfillmentType: 'PICKUP',
      status: 'PARTIALLY_REFUNDED',
      refundedCents: 1290,
      businessCustomer: {
        companyName: 'Hôtel du Lac',
        vatId: 'CHE-1',
        street: 'Quai 3',
        postalCode: '1820',
        city: 'Montreux',
      },
      items: [
        line('Gruyère', 1, 1035, { measuredQty: 0.345, unit: 'kg', taxRatePercent: 2.6, lineTaxCents: 26 }),
        line('Couteau à fromage', 2, 2580, {
          refundedQuantity: 1,
          serialNumber: 'A-77',
          taxRatePercent: 8.1,
          lineTaxCents: 193,
        }),
        line('Montre ancienne', 1, 25000, { marginSchemeApplied: true, taxRatePercent: 8.1, lineTaxCents: 900 }),
      ],
      totalCents: 28113,
      payments: [{ paymentType: { id: 'card', name: 'Carte' }, amountCents: 28115 }],
    },
    {
      settings: { bonFooter: 'À bientôt!\n\nwww.sonnegg.example', vatNumber: 'CHE-123.456.788' },
      options: {
        vPointsRedeemed: { points: 500, amountCents: 500, newBalance: 1200 },
        customerCardLines: [{ name: 'Léa Favre', paidCents: 0, toppedUpCents: 5000, balanceCents: -250 }],
      },
    },
  );
  await expect(sale).toMatchFileSnapshot('receipts/shop.txt');
});

test('a delivery in Italian, not paid yet', async () => {
  setShop('it');
  // Has no payments, and its fees belong to the total: 1750 + 500 + 50 = 2300. The emojis in the
  // note stand for letters that a receipt printer does not have.
  const delivery = receipt({
    orderNumber: 'ORD-5001',
    fulfillmentType: 'DELIVERY',
    paymentMethod: 'at_store',
    status: 'ACCEPTED',
    estimatedMinutes: 35,
    updatedAt: new Date(2026, 2, 5, 18, 0).toISOString(),
    customerName: 'Ada Più',
    customerPhone: '091 555 01 02',
    deliveryAddress: 'Via Nassa 5, 6900 Lugano',
    note: 'Suonare 🔔 due volte 🙏',
    items: [line('Pizza Margherita', 1, 1750, { taxRatePercent: 2.6, lineTaxCents: 44 })],
    deliveryFeeCents: 500,
    serviceFeeCents: 50,
    totalCents: 2300,
  });
  await expect(delivery).toMatchFileSnapshot('receipts/delivery.txt');
});

/**
 * `amountCents` does not include the tip: 1800 and a tip of 200 use up the 2000 given, so that row
 * expects no change.
 */
const cash = (amountCents: number, givenCents: number, tipCents = 0) => ({
  payments: [{ paymentType: { id: 'cash', name: 'Bar' }, amountCents, givenCents, tipCents }],
});
/**
 * Differs on purpose from the 300 in the order of its row, so the paper shows which of the two was
 * used: the booking wins.
 */
const redeemed = { vPointsRedeemed: { points: 9, amountCents: 200, newBalance: 7 } };
// A row holds its name, the order, other content, what must be printed and what must not. Totals
// go to the nearest 5 centimes: 999 prints as 10.00 with +0.01, 997 as 9.95 with -0.02, while 1685
// with `roundingCents` 2 stays, being rounded already. The place of a tip tells whether the total
// has it: 1000 + 200 = 1200 puts it above the double line, but 1002 - 2 = 1000 leaves the 200
// outside. Change is rounded too: 2000 - 1797 = 203 is given as 2.05.
test.each<[string, Partial<OrderRecord>, Partial<ReceiptContent>, string[], string[]]>([
  ['rounded up', { totalCents: 999 }, {}, [' +CHF 0.01', 'TOTAL                            CHF 10.00'], []],
  ['rounded down', { totalCents: 997 }, {}, ['Rundung:                         CHF -0.02', 'CHF 9.95'], []],
  ['rounded by the service', { totalCents: 1685, roundingCents: 2 }, {}, [' +CHF 0.02', 'CHF 16.85'], []],
  ['not rounded', { totalCents: 995 }, {}, ['CHF 9.95'], ['Rundung']],
  [
    'a tip beside the total',
    { totalCents: 1800, tipCents: 200, ...cash(1800, 2000, 200) },
    {},
    ['\n  Trinkgeld:'],
    ['\nTrinkgeld'],
  ],
  ['a tip without a payment', { tipCents: 200 }, {}, ['\nTrinkgeld:'], []],
  [
    'a tip in the total',
    { totalGrossCents: 1000, tipCents: 200, totalCents: 1200 },
    {},
    ['\nTrinkgeld:                        CHF 2.00\n====='],
    [],
  ],
  [
    'a tip on an invoice',
    { totalGrossCents: 1002, roundingCents: -2, tipCents: 200, totalCents: 1000, paymentMethod: 'invoice' },
    {},
    ['\nRundung:                         CHF -0.02\n=====', '\nTrinkgeld:                        CHF 2.00'],
    ['CHF 2.00\nRundung'],
  ],
  [
    'printed once more',
    {},
    { options: { soldAt: new Date(2026, 1, 27, 9, 30).getTime() } },
    ['05.03.2026 18:05', 'Nachdruck, verkauft am:   27.02.2026 09:30'],
    [],
  ],
  ['change without the tip', cash(1800, 2000, 200), {}, ['  Trinkgeld:'], ['Gegeben', 'Rückgeld']],
  ['change in coins that exist', cash(1797, 2000), {}, ['  Rückgeld:                       CHF 2.05'], []],
  ['no table', { tableNumber: '-' }, {}, [], ['Tisch']],
  ['a table', { tableNumber: 'P1a' }, {}, ['Tisch:                                 P1a'], ['Buzzer']],
  ['no number', {}, {}, ['Vielen Dank!'], ['GS k']],
  [
    'an invoice',
    { totalCents: 100, paymentMethod: 'invoice' },
    { options: { invoiceNumber: 'R-9' } },
    ['Zahlung per Rechnung - Zahlungsziel 30\n', 'Tage\n', 'Rechnungs-Nr: R-9\n'],
    ['NICHT BEZAHLT'],
  ],
  [
    'points from the order',
    { vPointsRedeemedCents: 200 },
    {},
    ['V-Points:                        -CHF 2.00'],
    ['Neu:'],
  ],
  [
    'points from the booking',
    { vPointsRedeemedCents: 300 },
    { options: redeemed },
    ['-CHF 2.00', 'V-Points:                    Neu: 7 Punkte'],
    ['3.00'],
  ],
  ['a voucher rest without a voucher', {}, { options: { voucherRemainingCents: 500 } }, [], ['Restguthaben']],
  ['tax without rates', { totalTaxCents: 77 }, {}, ['inkl. MwSt:                       CHF 0.77'], []],
  ['another currency', { totalCents: 500 }, { settings: { currencyCode: 'EUR' } }, ['EUR 5.00'], ['CHF']],
  [
    'a pre-order',
    { scheduledFor: new Date(2026, 2, 7, 12).toISOString(), estimatedReadyAt: new Date(2026, 2, 7, 11).toISOString() },
    {},
    ['** VORBESTELLUNG **', 'Abholung:                 07.03.2026 12:00'],
    ['Fertig bis'],
  ],
  [
    'long texts, broken between words',
    {
      customerName: 'Frau Dr. Anna-Katharina von Hohenstein-Müller',
      deliveryAddress: 'Kirchweg 5\n8400 Winterthur',
      fulfillmentType: 'DELIVERY',
      items: [line('Kaffee', 1, 500, { note: 'Bitte die Sauce separat und ohne Zwiebeln' })],
      payments: [{ paymentType: { id: 'tab', name: 'Kundenkarte Anna-Katharina Hohenstein' }, amountCents: 500 }],
    },
    {},
    [
      'Kunde:         Frau Dr. Anna-Katharina von\n                         Hohenstein-Müller\n',
      'Adresse:                        Kirchweg 5\n                           8400 Winterthur\n',
      '  > Bitte die Sauce separat und ohne\n    Zwiebeln\n',
      'Kundenkarte Anna-Katharina Hohenstein\n                                  CHF 5.00\n',
    ],
    [],
  ],
  [
    'a tax rate that the service sends as text',
    { items: [line('Tee', 1, 500, { taxRatePercent: '8.1' as unknown as number, lineTaxCents: 37 })] },
    {},
    ['inkl. MwSt 8.1%:                  CHF 0.37'],
    [],
  ],
])('%s', (_name, order, more, printed, missing) => {
  const text = receipt(order, more);
  // These are plain parts of the text, so blanks and line breaks count: "\nTrinkgeld" is a line of
  // its own at the margin, "\n  Trinkgeld" one set in below a payment.
  for (const part of printed) expect(text).toContain(part);
  for (const part of missing) expect(text).not.toContain(part);
});

test('a location without tax prints its note in place of the number', () => {
  setShop('de', { taxExempt: true, taxExemptNote: 'Von der MWST befreit' });
  // Both tax texts are set, so their absence below shows that the exemption overrides them and not
  // that there was nothing to print.
  const text = receipt({}, { settings: { vatNumber: 'CHE-1', taxInformation: 'Info' } });
  expect(text).toContain('Von der MWST befreit\n');
  expect(text).not.toMatch(/CHE-1|Info/);
});

test('a receipt says nothing of what nobody could read in the order, and leaves out no dish and no payment', () => {
  // Breaks the declared types in several ways: numbers as text, objects for amounts, a list for a
  // course, an item with nothing in it. The cast below is what lets it through the compiler.
  const sent = {
    id: 'o1',
    couponCode: 12,
    discountCents: '50',
    totalCents: 'x',
    roundingCents: {},
    businessCustomer: { companyName: {}, city: 'Thun' },
    items: [{}, { productName: 'Rösti', quantity: null, lineGrossCents: 'x', lineSubtotalCents: '1850', course: [] }],
    payments: [{ amountCents: {}, paymentType: { name: 7 } }],
  };
  // Goes through `readOrder` first, so this covers reading and printing together.
  const paper = receipt(readOrder(sent as unknown as OrderRecord) ?? {});
  // The empty item keeps its line, with a quantity of 1, a question mark for the name and an
  // amount of zero.
  expect(paper).toMatch(/1x \? +CHF 0\.00/);
  // The gross amount "x" cannot be read, so the subtotal steps in, although it comes as text:
  // "1850" prints as 18.50. The quantity of null counts as 1.
  expect(paper).toMatch(/1x Rösti +CHF 18\.50/);
  // The number 7 is still usable as a name, while the amount, an object, becomes zero.
  expect(paper).toMatch(/\n7 +CHF 0\.00/);
  // Catches values that slipped into a text unread, such as "[object Object]".
  expect(paper).not.toMatch(/undefined|null|NaN|object/);
});
