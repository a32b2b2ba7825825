import { serviceNow } from '../../service/serviceClock.ts';
import { loadOptionGroupsCache } from '../../shop/products/optionGroups.ts';
import { loadPaperNames } from '../../shop/products/paperNames.ts';
import { courseOf } from '../layouts/courses.ts';
import { PrintoutBuilder } from '../layouts/printoutBuilder.ts';
import { type PrinterConfig, printerLabel } from '../printerStore.ts';
import { type PrintKind, printLogged } from '../printLog.ts';
import { printText } from '../printText.ts';
import { printRawJobs } from '../transports/printRaw.ts';
import { type KitchenBon, type KitchenOrder, linesForPrinter } from './kitchenBonContent.ts';
import { printBonHead, printCancelled } from './kitchenBonHead.ts';
import { printBonLines, printWaitingCourses } from './kitchenBonLines.ts';
import { getKitchenSplitMode, loadKitchenSplitModes, splitKitchenItems } from './kitchenSplit.ts';

/** One bon for the kitchen or the bar as a finished print job. It names no prices. */
export async function buildKitchenBon(
  printer: PrinterConfig,
  order: KitchenOrder,
  bon: KitchenBon,
): Promise<Uint8Array> {
  const printedAt = new Date(serviceNow());
  await Promise.all([loadOptionGroupsCache(), loadPaperNames()]);
  const called = order.coursePrint?.course ?? 0;
  const firedCourse = bon.lines.some((line) => courseOf(line) === called) ? called : 0;
  const content = { ...bon, printer, order, printedAt, firedCourse };

  const paper = new PrintoutBuilder().init();
  printBonHead(paper, content);
  printBonLines(paper, content);
  paper.separator('=').align('center');
  printWaitingCourses(paper, content);
  if (bon.isReprint) paper.boldLine(printText('kitchen_reprint'));
  if (order.cancelBon) printCancelled(paper);
  return paper.feed(3).cut().toBuffer();
}

function kindOf(printer: PrinterConfig, isReprint: boolean): PrintKind {
  if (isReprint) return 'REPRINT';
  return /bar|theke|drink/i.test(printerLabel(printer)) ? 'BAR' : 'KITCHEN';
}

/** Prints what this printer gets of an order, and tells the service. Rejects with the printer's failure. */
export async function printKitchenBon(
  printer: PrinterConfig,
  order: KitchenOrder,
  businessName = 'Restaurant',
): Promise<void> {
  const lines = linesForPrinter(printer, order.items);
  if (lines.length === 0) return;
  await loadKitchenSplitModes();
  const bons = splitKitchenItems(lines, getKitchenSplitMode(printer.id));
  const isReprint = order.reprintBon === true;
  await printLogged(order, { kind: kindOf(printer, isReprint), printer, lines }, async () => {
    const jobs: Uint8Array[] = [];
    for (const [at, bonLines] of bons.entries()) {
      const part = bons.length > 1 ? { n: at + 1, total: bons.length } : undefined;
      jobs.push(await buildKitchenBon(printer, order, { businessName, lines: bonLines, isReprint, part }));
    }
    await printRawJobs(printer, jobs);
  });
}
