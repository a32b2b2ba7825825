/*
 * Prints the money part of the receipt: how the total comes about, the total, the taxes, the
 * payments and the remaining balances. The amounts are worked out in the imported row functions;
 * the code here sets their order and turns each AmountRow into a line. printBalances comes last,
 * as it tells what is left after the sale and not what was paid.
 */
import { paidWithName } from '../../shop/paymentType.ts';
import { printText } from '../printText.ts';
import { customerCardReceiptRows } from './customerCardReceiptRows.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';
import { type ReceiptContent, receiptMoney } from './receiptContent.ts';
import {
  type AmountRow,
  besideTotalRows,
  paymentDetails,
  receiptTotalCents,
  sumRows,
  taxNotes,
  taxRows,
} from './receiptRows.ts';

function printBalances(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { order, options } = content;
  const { vPointsRedeemed: points, voucherRemainingCents: restCents } = options;
  // Points that took nothing off the price print no balance.
  if (points && points.amountCents > 0)
    paper.field('receipt_vpoints', printText('vpoints_new_balance', { n: points.newBalance }));
  // A rest of 0 is printed, since it tells the guest that the voucher is used up; the typeof check
  // keeps out null and undefined.
  const voucherUsed = order.couponCode && (order.discountCents ?? 0) > 0;
  if (voucherUsed && typeof restCents === 'number' && restCents >= 0)
    paper.field('receipt_voucher_remaining', receiptMoney(content, restCents));
  const labels = { topup: printText('receipt_card_topup'), balance: printText('receipt_card_balance') };
  for (const row of customerCardReceiptRows(options.customerCardLines, labels, (cents) => receiptMoney(content, cents)))
    if (row.kind === 'columns') paper.columns(row.left, row.right);
    else paper.line(row.text);
}

/** Everything below the sold lines that is about money. */
export function printTotals(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { order, settings, options } = content;
  // The sign goes before the currency: 500 cents with sign "-" print as "-CHF 5.00" when the
  // currency is CHF.
  const printRows = (rows: AmountRow[], indent = '') => {
    for (const { label, cents, sign = '' } of rows)
      paper.columns(`${indent}${label}:`, sign + receiptMoney(content, cents));
  };
  paper.separator();
  // The same points amount must go to besideTotalRows further down. Both calls decide from it
  // whether the tip is part of the total, and with different values the tip could print twice or
  // not at all.
  printRows(sumRows(order, printText, options.vPointsRedeemed?.amountCents));
  paper.separator('=').doubleHeight(true).bold(true);
  // The rounded total, which is also what the rounding row of sumRows leads to.
  paper.columns('TOTAL', receiptMoney(content, receiptTotalCents(order)));
  paper.bold(false).doubleHeight(false).separator('=');
  printRows(taxRows(order, printText));
  for (const note of taxNotes(order.items, settings, printText)) paper.line(note);
  printRows(besideTotalRows(order, printText, options.vPointsRedeemed?.amountCents));
  for (const payment of order.payments ?? []) {
    const name = payment.paymentType?.name;
    paper.columns(
      name ? paidWithName(name, printText) : printText('receipt_payment'),
      receiptMoney(content, payment.amountCents ?? 0),
    );
    printRows(paymentDetails(payment, printText), '  ');
  }
  printBalances(paper, content);
}
