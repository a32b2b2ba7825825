/*
 * Lays out a list of stock movements for the receipt printer: a head with range and filter, two or
 * three lines for each movement, then totals and who printed it. The builder is changed in place
 * by each call, so the order of the calls is the order on paper. Labels come from the given
 * translation, while the printing time is always written in the paper's locale.
 */
import type { Translate } from '../../i18n/languageStore.ts';
import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { getTranslation } from '../../i18n/texts.ts';
import { PRINT_COLUMNS } from '../../printing/escposBuilder.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { toPrintable } from '../../printing/reportLines.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { fmtDelta, fmtQty } from '../quantity.ts';
import { fmtDateTime, type MovementTotals } from './movement.ts';

interface ReportedMovement {
  createdAt: string;
  productName?: string | null;
  quantityDelta: number;
  newQuantity: number;
  reasonLabel: string;
  userName?: string | null;
  notes?: string | null;
}

export interface MovementReport {
  restaurantName: string;
  rangeLabel: string;
  filterLabel: string;
  movements: ReportedMovement[];
  totals: MovementTotals;
  printedBy: string;
  t: Translate;
}

/** A line for each movement's product begins with its time. */
const TIME_COLUMNS = 12;

/**
 * Converted first and cut afterwards, so that the limit counts the characters that get printed.
 */
const cut = (text: string, columns: number): string => toPrintable(text).slice(0, columns);

/** Stock movements on paper, with what they add up to. */
export function buildStockMovementReport({ movements, totals, t, ...report }: MovementReport): PrintoutBuilder {
  // German stands in where the translation gives an empty text.
  const label = (key: string): string => t(key) || getTranslation('de', key);
  const paper = new PrintoutBuilder().init().align('center');
  if (report.restaurantName) paper.boldLine(report.restaurantName);
  paper.boldLine(label('inventory_print_title'), 'tall').feed().align('left');
  paper.line(`${label('inventory_print_range')}: ${report.rangeLabel}`);
  paper.line(`${label('inventory_print_filter')}: ${report.filterLabel}`).separator();

  for (const { createdAt, productName, quantityDelta, newQuantity, reasonLabel, userName, notes } of movements) {
    // The time "05.03. 14:07" takes 12 columns and one more keeps it apart from the name. On 42
    // columns, 29 would be left for the name.
    paper.columns(fmtDateTime(createdAt), cut(productName || '-', PRINT_COLUMNS - TIME_COLUMNS - 1));
    paper.columns(`  ${reasonLabel}`, `${fmtDelta(quantityDelta)} -> ${fmtQty(newQuantity)}`);
    // Either part may be missing, and the dash appears only between two. With neither, the line is
    // left out.
    const who = [userName, notes].filter(Boolean).join(' - ');
    if (who) paper.line(cut(`  ${label('inventory_print_who')}: ${who}`, PRINT_COLUMNS));
  }

  paper.separator();
  paper.columns(`${label('inventory_in')}:`, `+${fmtQty(totals.inQty)}`);
  paper.columns(`${label('inventory_out')}:`, `-${fmtQty(Math.abs(totals.outQty))}`);
  // Bold has to be switched off again, or the lines after the net would be bold too.
  paper
    .bold(true)
    .columns(`${label('inventory_net')}:`, fmtDelta(totals.netQty))
    .bold(false);
  paper.columns(`${label('inventory_positions')}:`, String(totals.count)).feed();
  const printedAt = formatDateAndTime(new Date(serviceNow()), PAPER_LOCALE);
  paper.line(`${label('inventory_printed')}: ${printedAt} / ${report.printedBy}`);
  paper.feed(3).cut();
  return paper;
}
