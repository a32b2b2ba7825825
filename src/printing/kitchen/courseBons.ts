import { messageOf } from '../../platform/errorMessage.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { PrinterConfig } from '../printerStore.ts';
import type { CoursePrintDependencies, CourseState } from './coursePrintDependencies.ts';
import {
  categoryPrinters,
  coursesIn,
  hasHigherCourse,
  heldItems,
  itemsOfCourse,
  itemsOfCourses,
  planCourseBons,
  selectPrintableItems,
  splitByPrintResult,
} from './courseRules.ts';
import { closeDue, dueOf, noteOutcome, notePrint } from './dueLines.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { type InRun, type KitchenRun, kitchenRun } from './kitchenRun.ts';
import { countOthersPrint } from './othersPrint.ts';
import { type Lines, unprintedAgainst } from './printedUnits.ts';

/** What a run of bons has brought out. */
export interface CoursePrintResult {
  printed: OrderLine[];
  /** Lines that wait for their course. */
  withheld: OrderLine[];
  failed: OrderLine[];
  /** Names of printers, or what else went wrong. */
  failedPrinters: string[];
  heldCourses: number[];
}

export interface CoursePrint {
  order: InRun<KitchenOrder>;
  /** Courses that were not called wait when a ticket is parked, and come out when it is paid. */
  mode: 'park' | 'pay';
  candidates: readonly OrderLine[];
  /** "auto": as the service has them; null: nobody knows. */
  fired: 'auto' | readonly number[] | null;
  followUp?: boolean;
  restaurantName?: string;
  /** Under which the lines are noted as due. */
  dueKey?: string;
  /** When the order was read. */
  readAt?: number;
}

interface BonRun {
  waiting: readonly OrderLine[];
  businessName: string;
  isFollowUp: (course: number | null) => boolean;
}

const unitsOf = (lines: readonly OrderLine[]): number =>
  lines.reduce((sum, { quantity }) => sum + (Number(quantity) || 1), 0);

export const labelOf = ({ ticketNumber, orderNumber }: OrderRecord): string =>
  String(ticketNumber || orderNumber || '').trim();

/** Parked and not paid: its later courses are still to be called. */
export const isOpenParkedTicket = (order: OrderRecord): boolean =>
  !!order.ticketNumber &&
  order.ticketStatus === 'SAVED' &&
  order.status !== 'COMPLETED' &&
  order.paymentState !== 'CAPTURED' &&
  !order.payments?.length;

/** Whether all that the order has of the course is new to the kitchen. */
export function isFirstPrintOfCourse(lines: Lines, candidates: Lines, course: number | null): boolean {
  const ordered = unitsOf(itemsOfCourse(lines, course));
  return ordered > 0 && unitsOf(itemsOfCourse(candidates, course)) >= ordered;
}

export type CourseBons = ReturnType<typeof createCourseBons>;

/** The bons of a ticket that is parked or paid. */
export function createCourseBons(dependencies: CoursePrintDependencies) {
  const { log, tracker } = dependencies;

  const isEffectiveFor = (lines: Lines): boolean => dependencies.isSplitActive() && hasHigherCourse(lines);

  /** As it is now, else as it was when the order was read. */
  async function courseStateOf({ ticketNumber, firedCourses, heldCourses }: OrderRecord): Promise<CourseState | null> {
    if (!ticketNumber) return null;
    const state = await dependencies.loadCourseState(ticketNumber).catch((error) => {
      log(`Gang-Stand für Bon ${ticketNumber} nicht ladbar: ${messageOf(error)}`);
    });
    return state ?? (firedCourses && heldCourses ? { fired: firedCourses, held: heldCourses } : null);
  }

  /** The courses that were called, as far as anything depends on them; null when nobody knows. */
  async function firedCoursesFor(order: OrderRecord, candidates: Lines): Promise<readonly number[] | null> {
    if (!heldItems(candidates, [], order.items).length) return [];
    return (await courseStateOf(order))?.fired ?? null;
  }

  /** Why a printer did not print a bon, or its name. */
  const printFailures = (bon: InRun<KitchenOrder>, businessName: string, printerId: string): Promise<string[]> =>
    dependencies.printBons(bon, businessName, [printerId]).then(
      ({ failed }) => failed,
      (error) => [messageOf(error) || '?'],
    );

  /** One bon a course on each kitchen printer. The courses follow each other there; no printer waits for another. */
  async function printGroups(order: InRun<KitchenOrder>, lines: Lines, { waiting, businessName, isFollowUp }: BonRun) {
    const printers = dependencies.getPrinters();
    const bons = planCourseBons(lines).map((plan) => ({ ...plan, failedIds: [] as string[] }));
    const names = new Set<string>();
    const printOn = async ({ id }: PrinterConfig) => {
      for (const [at, { course, items }] of bons.entries()) {
        const coursePrint = { course, waitingItems: waiting };
        const bon = { ...order, items, followUpBon: isFollowUp(course), coursePrint };
        const failed = await printFailures(bon, businessName, id);
        if (!failed.length) continue;
        for (const name of failed) names.add(name);
        // The later courses would wait as long for nothing.
        for (const { failedIds } of bons.slice(at)) failedIds.push(id);
        return;
      }
    };
    await Promise.all(categoryPrinters(printers).map(printOn));
    const outcomes = bons.map(({ items, failedIds }) => splitByPrintResult(items, printers, failedIds));
    return {
      printed: outcomes.flatMap(({ ok }) => ok),
      failed: outcomes.flatMap(({ failed }) => failed),
      failedPrinters: [...names],
    };
  }

  /**
   * Prints lines, and notes what the kitchen has got then. What failed is due: staff can have it printed again until guests
   * have taken it along to another table.
   */
  async function printAndNote(
    order: InRun<KitchenOrder>,
    lines: Lines,
    bons: BonRun,
    dueKey = 'courses',
    note = (printed: OrderLine[]) => tracker.markSubset(order.run, printed, order.items),
  ) {
    const outcome = await printGroups(order, lines, bons);
    const { printed, failed, failedPrinters } = outcome;
    // In one step on the disk.
    await Promise.all([noteOutcome(order.run, dueKey, outcome), note(printed)]);
    if (!failed.length) return outcome;
    const retry = async (run: KitchenRun) => {
      const due = (await dueOf(run)).find(({ key }) => key === dueKey)?.lines;
      // The order may have grown since.
      await printAndNote({ ...order, run }, due, bons, dueKey, (lines) => tracker.markSubset(run, lines, null));
    };
    dependencies.alertPrintFailed({
      orderId: order.id,
      label: labelOf(order),
      course: null,
      printers: failedPrinters,
      retry: () =>
        void kitchenRun(order.run, retry).catch((error) => log(`Erneut drucken fehlgeschlagen: ${messageOf(error)}`)),
      close: () => void closeDue(order.run, dueKey, 'closed'),
    });
    return outcome;
  }

  async function printKitchenItems(print: CoursePrint): Promise<CoursePrintResult> {
    const { order, mode, candidates, followUp, dueKey = 'courses', readAt } = print;
    const fired = print.fired === 'auto' ? await firedCoursesFor(order, candidates) : print.fired;
    if (mode === 'park' && !fired)
      log(
        `Bon ${labelOf(order)}: Abruf-Stand unbekannt — es wird nichts zurückgehalten, alle neuen Positionen werden gedruckt.`,
      );
    const holds = mode === 'park' && fired !== null;
    const printable = holds ? selectPrintableItems(candidates, fired, order.items) : candidates;
    const withheld = holds ? heldItems(candidates, fired, order.items) : [];
    const bons: BonRun = {
      waiting: withheld,
      businessName: print.restaurantName || dependencies.restaurantName(),
      isFollowUp: (course) => !!followUp && (course === null || !isFirstPrintOfCourse(order.items, candidates, course)),
    };
    await notePrint(order.run, dueKey, printable, mode === 'park' && !holds ? 'print' : 'auto');
    const outcome = await printAndNote(order, printable, bons, dueKey, () =>
      tracker.markExcept(order.run, order.items, withheld, readAt),
    );
    return { ...outcome, withheld, heldCourses: coursesIn(withheld) };
  }

  /** Prints some lines of an order, whatever else it lacks. */
  async function printSomeItems(
    order: InRun<KitchenOrder>,
    lines: readonly OrderLine[],
    dueKey: string,
  ): Promise<void> {
    const isFollowUp = () => !!order.followUpBon;
    await notePrint(order.run, dueKey, lines);
    await printAndNote(order, lines, { waiting: [], businessName: dependencies.restaurantName(), isFollowUp }, dueKey);
  }

  interface PaidOrder extends Pick<CoursePrint, 'dueKey' | 'readAt'> {
    order: InRun<KitchenOrder>;
    restaurantName: string;
  }

  interface PaidPart extends PaidOrder {
    originalOrderId: string | null;
    /** With which courses the kitchen was to wait when the part was taken from its ticket. */
    heldCourses?: readonly number[] | null | undefined;
  }

  /** What is still held comes out with the payment. Null where the kitchen does not get its bons course by course. */
  async function printOnPayment(sale: PaidOrder): Promise<CoursePrintResult | null> {
    const { order } = sale;
    const lines = order.items ?? [];
    if (!order.id || !isEffectiveFor(lines)) return null;
    const mode = isOpenParkedTicket(order) ? 'park' : 'pay';
    const candidates = await tracker.getLacking(order.run, lines);
    const followUp = !!(await tracker.getSnapshot(order.run));
    return printKitchenItems({ ...sale, mode, candidates, fired: mode === 'park' ? 'auto' : [], followUp });
  }

  const laterCourses = (lines: Lines): OrderLine[] => (lines ?? []).filter((line) => hasHigherCourse([line]));

  /**
   * The lines of a part that was paid apart which the kitchen lacks. Its ticket still held them back when the part was
   * taken from it; all else was printed where it was saved or called.
   */
  async function missingOfPart({ order: part, originalOrderId, heldCourses }: PaidPart): Promise<OrderLine[]> {
    const ofTicket = originalOrderId ? await tracker.getSnapshot(originalOrderId) : null;
    const isKnown = !!ofTicket || !!(await tracker.getSnapshot(part.run));
    const lines = await tracker.getLacking(part.run, unprintedAgainst(ofTicket, laterCourses(part.items)));
    if (!lines.length || (isKnown && (!heldCourses || (await dependencies.isQuindleChannelEnabled())))) return lines;
    const original = originalOrderId
      ? await dependencies.loadOrder(originalOrderId).catch((error) => {
          log(`Ursprungs-Bon des geteilten Anteils nicht ladbar: ${messageOf(error)}`);
          return null;
        })
      : null;
    const state = original && (await courseStateOf(original));
    if (state || heldCourses) {
      const held = (heldCourses ?? state?.held ?? []).filter((course) => !state?.fired.includes(course));
      return itemsOfCourses(lines, held);
    }
    log(`Geteilter Anteil ${labelOf(part)}: Abruf-Stand unbekannt — Gänge ab 2 werden gedruckt.`);
    return lines;
  }

  /** The same for the part of a split bill: its first course was cooked with its ticket. */
  async function printPaidSplitPart(paid: PaidPart): Promise<CoursePrintResult | null> {
    const { order, restaurantName, dueKey, readAt } = paid;
    if (!isEffectiveFor(order.items)) return null;
    const bons: BonRun = { waiting: [], businessName: restaurantName, isFollowUp: () => false };
    const outcome = await printAndNote(order, await missingOfPart(paid), bons, dueKey, () =>
      tracker.markExcept(order.run, order.items, [], readAt),
    );
    return { ...outcome, withheld: [], heldCourses: [] };
  }

  /** Lines went to another table, where others have printed the rest. False where no course is waited for. */
  async function markTransferTarget(
    targetOrderId: KitchenRun,
    targetOrder: OrderRecord,
    readAt: number,
  ): Promise<boolean> {
    const { items } = targetOrder;
    if (!isEffectiveFor(items)) return false;
    const state = await courseStateOf(targetOrder);
    if (!state)
      log(`Tischtransfer ${labelOf(targetOrder)}: Abruf-Stand unbekannt — Gänge ab 2 bleiben ungedruckt vermerkt.`);
    await countOthersPrint(
      targetOrderId,
      items,
      state ? itemsOfCourses(items, state.held) : laterCourses(items),
      readAt,
    );
    return true;
  }

  return {
    isEffectiveFor,
    courseStateOf,
    firedCoursesFor,
    printGroups,
    printKitchenItems,
    printSomeItems,
    printOnPayment,
    printPaidSplitPart,
    markTransferTarget,
  };
}
