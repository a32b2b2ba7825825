import { amountOf } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf, filledText, isRecord, textOf } from '../../platform/outsideData.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { sideBySide } from '../sideBySide.ts';
import {
  type CourseBonPlan,
  categoryPrinters,
  coursesIn,
  itemsOfCourse,
  planCourseBons,
  routedPrinterIds,
} from './courseRules.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';

/*
 * The kitchen's bons of an order once more, marked as copies. Nothing changes on the order, and what the register
 * remembers of its first bons stays as it is.
 */

/** "all", the lines without a course ("none"), or a course. */
export type ReprintChoice = 'all' | 'none' | number | string;

export interface ReprintDependencies {
  printers: () => PrinterConfig[];
  /** Nothing when the service cannot be asked. */
  loadOrder: (orderId: string) => Promise<OrderRecord | null>;
  /** Rejects with the printer's failure. */
  printBon: (printerId: string, order: KitchenOrder) => Promise<void>;
  log: (message: string) => void;
}

/** One bon for one printer, which picks its own lines out of it. */
export interface ReprintJob {
  printerId: string;
  printerName: string;
  course: number | null;
  /** The order is served in courses. */
  split: boolean;
  items: OrderLine[];
}

export interface ReprintPlan {
  jobs: ReprintJob[];
  /** Lines that no printer takes. */
  unroutedCount: number;
  itemCount: number;
}

export interface ReprintOutcome {
  status: 'no_printer' | 'nothing' | 'done';
  /** Names of the printers of which no bon failed. */
  printed: string[];
  /** To be printed again as they are. */
  failed: ReprintJob[];
  failedPrinters: string[];
  bonCount: number;
  /** The service could not be asked for the order. */
  usedLocalCopy: boolean;
  unroutedCount: number;
}

type Known = Pick<ReprintOutcome, 'usedLocalCopy' | 'unroutedCount'>;

/** One when a line does not say how many. */
export function quantityOf({ quantity }: OrderLine): number {
  const ordered = amountOf(quantity);
  return ordered > 0 ? Math.floor(ordered) : 1;
}

export const printerNameOf = ({ label, name, id }: Pick<PrinterConfig, 'id' | 'label' | 'name'>): string =>
  textOf(label || name || id) || '?';

/** The lines of an order without what went back. */
export function reprintableItems({ items }: OrderRecord): OrderLine[] {
  return (Array.isArray(items) ? items : []).filter(isRecord).flatMap((line: OrderLine) => {
    const quantity = quantityOf(line) - Math.max(0, Math.floor(amountOf(line.refundedQuantity)));
    const categoryId = line.categoryId ?? filledText(fieldsOf(fieldsOf(line).product).categoryId);
    return quantity > 0 ? { ...line, quantity, categoryId } : [];
  });
}

export function reprintChoices(lines: readonly OrderLine[]): { courses: number[]; hasWithoutCourse: boolean } {
  const courses = coursesIn(lines);
  return { courses, hasWithoutCourse: courses.length > 0 && lines.some((line) => !courseOf(line)) };
}

/** The bons of a choice; an order without courses has nothing to choose from. */
function bonsOf(lines: OrderLine[], choice: ReprintChoice): CourseBonPlan[] {
  if (choice === 'all' || !coursesIn(lines).length) return planCourseBons(lines);
  const course = choice === 'none' ? null : Number(choice);
  const items = course === null ? lines.filter((line) => !courseOf(line)) : itemsOfCourse(lines, course);
  return items.length ? [{ course, items }] : [];
}

export function planKitchenReprint(lines: OrderLine[], choice: ReprintChoice, printers: PrinterConfig[]): ReprintPlan {
  const split = coursesIn(lines).length > 0;
  const bons = bonsOf(lines, choice);
  const routes = bons.map(({ items }) => items.map((line) => routedPrinterIds(line, printers)));
  return {
    jobs: bons.flatMap(({ course, items }, at) =>
      printers
        .filter(({ id }) => routes[at]?.some((ids) => ids.includes(id)))
        .map((printer) => ({ printerId: printer.id, printerName: printerNameOf(printer), course, split, items })),
    ),
    unroutedCount: routes.flat().filter((ids) => !ids.length).length,
    itemCount: routes.flat().length,
  };
}

/** The order as it is printed for one bon. */
export function reprintOrderFor(order: KitchenOrder, { course, split, items }: ReprintJob): KitchenOrder {
  const { followUpBon: _followUp, coursePrint: _courses, ...rest } = order;
  return { ...rest, items, reprintBon: true, ...(split && { coursePrint: { course: course ?? 0, waitingItems: [] } }) };
}

const namesOf = (jobs: readonly ReprintJob[]): string[] => [...new Set(jobs.map(({ printerName }) => printerName))];

export function outcomeOf(
  status: ReprintOutcome['status'],
  printed: readonly ReprintJob[],
  failed: ReprintJob[],
  usedLocalCopy: boolean,
  unroutedCount: number,
): ReprintOutcome {
  const failedPrinters = namesOf(failed);
  return {
    status,
    printed: namesOf(printed).filter((name) => !failedPrinters.includes(name)),
    failed,
    failedPrinters,
    bonCount: printed.length,
    usedLocalCopy,
    unroutedCount,
  };
}

/** A bon that fails keeps none of the others. */
export async function printReprintJobs(
  { printBon, log }: ReprintDependencies,
  order: OrderRecord,
  jobs: readonly ReprintJob[],
  { usedLocalCopy, unroutedCount }: Known,
): Promise<ReprintOutcome> {
  const isPrinted = (job: ReprintJob) =>
    printBon(job.printerId, reprintOrderFor(order, job)).then(
      () => true,
      (error) => {
        log(`Nachdruck an ${job.printerName} gescheitert: ${messageOf(error) || 'Fehler'}`);
        return false;
      },
    );
  const outcomes = await sideBySide(jobs, ({ printerId }) => printerId, isPrinted);
  const printed = jobs.filter((_, at) => outcomes[at]);
  const failed = jobs.filter((_, at) => !outcomes[at]);
  return outcomeOf('done', printed, failed, usedLocalCopy, unroutedCount);
}

/** The order as the service has it now; null when nobody can say. */
async function freshOrder({ loadOrder, log }: ReprintDependencies, { id }: OrderRecord): Promise<OrderRecord | null> {
  try {
    const fresh = id ? await loadOrder(String(id)) : null;
    return fresh?.id ? fresh : null;
  } catch (error) {
    log(`Bestellung für den Nachdruck nicht ladbar — Stand des Bildschirms: ${messageOf(error) || 'Fehler'}`);
    return null;
  }
}

/** Answers with the order that was printed, for another try with the bons that failed. */
export async function runKitchenReprint(
  dependencies: ReprintDependencies,
  shown: OrderRecord,
  choice: ReprintChoice,
): Promise<{ outcome: ReprintOutcome; order: OrderRecord }> {
  const printers = categoryPrinters(dependencies.printers());
  if (!printers.length) return { outcome: outcomeOf('no_printer', [], [], false, 0), order: shown };
  const fresh = await freshOrder(dependencies, shown);
  const order = fresh ?? shown;
  const { jobs, unroutedCount } = planKitchenReprint(reprintableItems(order), choice, printers);
  const outcome = jobs.length
    ? await printReprintJobs(dependencies, order, jobs, { usedLocalCopy: !fresh, unroutedCount })
    : outcomeOf('nothing', [], [], !fresh, unroutedCount);
  return { outcome, order };
}
