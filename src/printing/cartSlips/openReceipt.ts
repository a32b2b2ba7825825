import type { CartStore } from '../../cart/store/cartActions.ts';
import type { CartState } from '../../cart/store/cartState.ts';
import type { TaxBreakdownRow } from '../../cart/store/cartTotals.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { formatDateAndTime, formatRate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import type { SummaryRow } from '../../service/orders/payable.ts';
import { printCustomerLines, printDeliveryBlock, receiptCustomerFromCart } from '../layouts/customerBlock.ts';
import { fulfilmentText, saysFulfilment } from '../layouts/fulfilmentText.ts';
import { PrintoutBuilder } from '../layouts/printoutBuilder.ts';
import { linesOf } from '../layouts/receiptHead.ts';
import { printText } from '../printText.ts';
import type { LogoBitmap } from '../receiptLogo.ts';
import type { ReceiptSettings } from '../receiptSettings.ts';
import { printCartItems } from './openReceiptItems.ts';

/** The cart at one moment: until its receipt is built, the next guest's may be in its place. */
export interface CartSnapshot {
  cart: CartState;
  /** How the amount of a loaded order comes about; null for any other cart. */
  summaryRows: SummaryRow[] | null;
  netCents: number;
  discountCents: number;
  taxes: TaxBreakdownRow[];
  roundingCents: number;
  totalCents: number;
}

export const snapshotOf = (cart: CartStore): CartSnapshot => ({
  cart,
  summaryRows: cart.getLoadedOrderSummary()?.rows ?? null,
  netCents: cart.getNetSubtotalCents(),
  discountCents: cart.getDiscountCents(),
  taxes: cart.getTaxBreakdown(),
  roundingCents: cart.getRoundingDiffCents(),
  totalCents: cart.getSettleTotalCents(),
});

export interface OpenReceipt extends CartSnapshot {
  businessName: string;
  settings: ReceiptSettings;
  logo: LogoBitmap | null;
  printedAt: Date;
  /** The cashier's language, in which most of it is written. */
  t: Translate;
}

/** "-CHF 5.00" for what is taken off. */
const signedChf = (cents: number): string => (cents < 0 ? `-${formatChf(-cents)}` : formatChf(cents));

function printHead(paper: PrintoutBuilder, { businessName, settings, logo, cart, printedAt, t }: OpenReceipt): void {
  paper.align('center');
  if (logo) paper.rasterImage(logo.width, logo.height, logo.data).feed();
  paper.boldLine(businessName, 'large');
  if (settings.bonHeader) for (const line of linesOf(settings.bonHeader)) paper.line(line);
  paper.separator().boldLine(t('receipt_open')).separator().align('left');

  const { loadedTicketNumber: no, tableNumber, fulfillmentType } = cart;
  const label = printText('receipt_order');
  if (no) paper.special({ k: 'bar', label, no }, () => paper.boldLine(`${label} ${no}`));
  paper.columns(`${t('receipt_date')}:`, formatDateAndTime(printedAt, PAPER_LOCALE));
  const printTable = () => paper.columns(`${t('table')}:`, tableNumber);
  if (/^P\d+$/.test(tableNumber))
    paper.special({ k: 'frame', label: printText('receipt_buzzer'), value: tableNumber }, printTable);
  else if (tableNumber) printTable();
  if (saysFulfilment(fulfillmentType)) paper.columns(`${t('order_type')}:`, fulfilmentText(fulfillmentType, t));
  printCustomerLines(paper, fulfillmentType, receiptCustomerFromCart(cart));
  paper.separator();
}

function printSums(paper: PrintoutBuilder, receipt: OpenReceipt): void {
  const { summaryRows, netCents, discountCents, taxes, roundingCents, t } = receipt;
  if (summaryRows) {
    for (const { key, cents, hint } of summaryRows)
      if (key !== 'payable')
        paper.columns(`${printText(`loaded_order_row_${key}`)}${hint ? ` …${hint}` : ''}:`, signedChf(cents));
    return;
  }
  // The discount is off the net amount already: below it, it would seem to come off once more.
  if (discountCents > 0) paper.columns(`${t('discount')}:`, signedChf(-discountCents));
  paper.columns(`${t('net_subtotal')}:`, formatChf(netCents));
  for (const { rate, taxCents } of taxes)
    paper.columns(`${t('receipt_vat')} ${formatRate(rate)}%:`, formatChf(taxCents));
  if (roundingCents !== 0)
    paper.columns(`${t('rounding')}:`, (roundingCents > 0 ? '+' : '') + formatChf(roundingCents));
}

/** The cart as a receipt that nobody can take for a paid one. */
export function buildOpenReceipt(receipt: OpenReceipt): Uint8Array {
  const { cart, settings, totalCents, t } = receipt;
  const paper = new PrintoutBuilder().init();
  printHead(paper, receipt);
  printCartItems(paper, cart, t);
  paper.separator();
  printSums(paper, receipt);
  paper.separator('=').doubleHeight(true).bold(true).columns('TOTAL', formatChf(totalCents));
  paper.bold(false).doubleHeight(false).separator('=');
  paper
    .feed()
    .align('center')
    .boldLine(`*** ${t('not_yet_paid')} ***`, 'tall')
    .align('left');
  printDeliveryBlock(paper, cart.fulfillmentType, receiptCustomerFromCart(cart), cart.loadedTicketId);
  paper.align('center');
  if (settings.bonFooter) for (const line of linesOf(settings.bonFooter)) paper.line(line);
  return paper.feed(3).feed(5).cut().toBuffer();
}
