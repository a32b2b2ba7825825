/*
 * Times the making of a receipt of 40 lines, from the order to the printer's bytes, beside an
 * encoder library that writes the same content. The register's own bytes are read back into
 * commands once, when the module loads, and `buildPeers` replays these on the encoder. The peer is
 * thus spared all rules and texts.
 */
import ReceiptPrinterEncoder from '@point-of-sale/receipt-printer-encoder';
import { type PrinterCommand, readEscpos } from '../demo/printer/escpos.ts';
import { buildReceipt } from '../src/printing/layouts/receipt.ts';
import type { OrderRecord } from '../src/service/orders/orderRecord.ts';
import type { Figure } from './figure.ts';

export const LINES = 40;

/**
 * The total is written out and has to fit the lines: 40 times 450 cents plus 0 to 39 make 18,000 +
 * 780 = 18,780. Whoever changes `LINES` or the prices has to change it too, along with the
 * payment. The line with `at` 4 has 2 pieces, 454 cents and a rate of 8.1 percent.
 */
const order: OrderRecord = {
  id: 'o1',
  orderNumber: 'POS-1009',
  fulfillmentType: 'PICKUP',
  items: Array.from({ length: LINES }, (_, at) => ({
    productName: `Käsebrötli Nummer ${at}`,
    quantity: 1 + (at % 3),
    lineGrossCents: 450 + at,
    taxRatePercent: at % 2 ? 2.6 : 8.1,
    lineTaxCents: 12,
  })),
  totalCents: 18780,
  payments: [{ paymentType: { id: 'cash', name: 'Bargeld' }, amountCents: 18780, givenCents: 20000 }],
  staffName: 'Sandra',
};

/** The register's whole work for a receipt: rules, texts and bytes. */
export const buildOurs = (): Uint8Array =>
  buildReceipt({
    order,
    businessName: 'Bäckerei-Café Sonnegg',
    address: 'Marktgasse 12\n8400 Winterthur',
    phone: '052 555 01 20',
    settings: { vatNumber: 'CHE-123.456.788' },
    options: {},
    logo: null,
    printedAt: new Date(),
    kickDrawer: true,
  });

/** The same content by the peer, which gets the finished texts and only makes the bytes. */
function buildPeers(commands: PrinterCommand[]): Uint8Array {
  // This code page has the umlauts of the texts, such as those in "Käsebrötli".
  const encoder = new ReceiptPrinterEncoder({ columns: 42, language: 'esc-pos' }).initialize().codepage('cp437');
  // Commands of a kind not named here are passed over and cost the peer nothing but the
  // comparisons.
  for (const command of commands) {
    if (command.does === 'print') encoder.text(command.text);
    else if (command.does === 'newLine') encoder.newline();
    else if (command.does === 'feed') encoder.newline(command.lines);
    else if (command.does === 'align') encoder.align(command.side);
    else if (command.does === 'bold') encoder.bold(command.on);
    else if (command.does === 'enlarge') encoder.size(command.width, command.height);
    else if (command.does === 'barcode') encoder.barcode(command.text, 'code128', { height: command.height });
    else if (command.does === 'openDrawer') encoder.pulse();
    else if (command.does === 'cut') encoder.cut();
  }
  return encoder.encode();
}

/**
 * Read once outside the measured time, so that the peer's figure holds the encoding alone.
 */
const commands = readEscpos(buildOurs());

export const receipt: Figure = {
  name: `Building a receipt of ${LINES} lines`,
  run: buildOurs,
  peer: { name: '@point-of-sale/receipt-printer-encoder', run: () => buildPeers(commands) },
};
