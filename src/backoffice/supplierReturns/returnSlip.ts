import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDateTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { validTime } from '../../printing/receiptRules.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { fmtQty } from '../quantity.ts';
import { printSlip, slipBusinessName } from '../slips/printSlip.ts';
import { type ReturnedItem, type SupplierReturn, supplierReasonLabel } from './supplierReturn.ts';

interface ReturnReceipt {
  returnNumber: string;
  restaurantName: string;
  supplierName: string;
  reasonLabel: string;
  notes?: string | null;
  items: ReturnedItem[];
  createdAt?: string | null;
  t: Translate;
}

/** What goes with the parcel, to be signed by whoever takes it. */
export function buildSupplierReturnReceipt({
  returnNumber,
  notes,
  items,
  t,
  ...about
}: ReturnReceipt): PrintoutBuilder {
  const paper = new PrintoutBuilder().init().align('center');
  paper.boldLine(t('supplier_return_print_title'), 'large').boldLine(returnNumber).feed();
  if (about.restaurantName) paper.line(about.restaurantName);
  paper.line(formatPrintDateTime(validTime(about.createdAt) ?? new Date(serviceNow()), PAPER_LOCALE)).feed();

  paper.align('left');
  paper.line(`${t('supplier_return_supplier')}: ${about.supplierName}`);
  paper.line(`${t('supplier_return_reason')}: ${about.reasonLabel}`).separator();
  for (const { name, ean, quantity, itemReason } of items) {
    paper.line(ean ? `${name} (${ean})` : name);
    paper.line(`  ${t('supplier_return_qty')}: ${fmtQty(quantity)}`);
    if (itemReason) paper.line(`  ${itemReason}`);
  }
  paper.separator();
  if (notes)
    paper
      .line(`${t('supplier_return_notes_label')}:`)
      .line(notes)
      .feed();

  paper.feed(2).line('_'.repeat(32)).line(t('supplier_return_signature')).feed();
  paper.align('center').qrCode(returnNumber, 6).feed().barcode(returnNumber).line(returnNumber);
  paper.feed(3).cut();
  return paper;
}

export async function printSupplierReturn(record: SupplierReturn): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { returnNumber, supplierName, reason, notes, createdAt, items } = record;
  await printSlip(() =>
    buildSupplierReturnReceipt({
      returnNumber: returnNumber || '-',
      restaurantName: slipBusinessName(),
      supplierName: supplierName || '-',
      reasonLabel: supplierReasonLabel(reason || 'other', t),
      notes,
      items,
      createdAt,
      t,
    }),
  );
}
