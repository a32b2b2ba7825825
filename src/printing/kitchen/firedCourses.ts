import { messageOf } from '../../platform/errorMessage.ts';
import { createTurns } from '../../platform/turns.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { type CourseBons, labelOf } from './courseBons.ts';
import type { CoursePrintDependencies } from './coursePrintDependencies.ts';
import {
  allItemsRouted,
  categoryPrinters,
  heldItems,
  itemsOfCourse,
  itemsOfCourses,
  lowestCourse,
  toCourseSet,
} from './courseRules.ts';
import { closeDue, dueOf, letGoOfDue, noteDueFirst, noteOutcome, notePrint, settleDue } from './dueLines.ts';
import { type KitchenRun, kitchenRun } from './kitchenRun.ts';
import { countOthersPrint, isPrintedHere } from './othersPrint.ts';
import { havePartsLeft } from './printedLines.ts';
import { hasEarlierCourse, type LineCounts, linesWithin } from './printedUnits.ts';

/** So long the service's word of a course counts as that of the fire made here. */
export const LOCAL_FIRE_WINDOW_MS = 20000;
const CLAIM_WAIT_MS = 30000;
const CLAIM_TRY_MS = 300;
const LOAD_AGAIN_MS = 1500;

export interface FiredCourseRequest {
  source: 'socket' | 'local' | 'catchup';
  /** The register that called the course prints all of it. */
  printedLocally?: boolean;
  /** That register. */
  deviceId?: string | null;
  heldCourses?: readonly number[] | null;
  /** The course may have come out before: its bon says so. */
  isCopy?: boolean;
}

export interface FiredCourseResult {
  status:
    | 'inactive'
    | 'printed_elsewhere'
    | 'no_printer'
    | 'not_eligible'
    | 'load_failed'
    | 'cancelled'
    | 'nothing_to_print'
    | 'printed'
    | 'print_failed';
  /** Lines that were printed, or noted as printed. */
  count: number;
}

interface Missing {
  lines: OrderLine[];
  /** Another register may have printed them. */
  isInDoubt?: boolean;
}

interface Work {
  isLocallyRequested: boolean;
  result: Promise<FiredCourseResult>;
}

const none = (status: FiredCourseResult['status']): FiredCourseResult => ({ status, count: 0 });
const isCancelled = ({ status }: OrderRecord): boolean => status === 'CANCELLED' || status === 'CANCELED';
const fireKey = (course: number): string => `fire:${course}`;

/** A course that was held back is called: on this register, or on another one that says so. */
export function createFiredCourses(dependencies: CoursePrintDependencies, bons: CourseBons) {
  const { log, tracker, now, sleep, alertPrintFailed } = dependencies;
  const hasPrinter = () => categoryPrinters(dependencies.getPrinters()).length > 0;
  const keyOf = (orderId: string, course: unknown) => `${orderId}:${Number(course)}`;
  const fires = new Map<string, number>();
  const underWay = new Map<string, Work>();
  const calls = createTurns();

  function markLocalFire(orderId: string, course: number): void {
    for (const [key, at] of fires) if (now() - at >= LOCAL_FIRE_WINDOW_MS) fires.delete(key);
    fires.set(keyOf(orderId, course), now());
  }

  /** The course was not called after all; or nobody knows, and what is due of it is offered once it turns out that it was. */
  function clearLocalFire(orderId: string, course: number, isUnclear = false): void {
    fires.delete(keyOf(orderId, course));
    if (isUnclear) letGoOfDue(orderId, fireKey(course));
    else void settleDue(orderId, fireKey(course));
  }

  const wasFiredHere = (orderId: string, course: number): boolean =>
    now() - (fires.get(keyOf(orderId, course)) ?? Number.NEGATIVE_INFINITY) < LOCAL_FIRE_WINDOW_MS;

  /**
   * What the kitchen lacks of a course. The ticket's first one was never held back: whoever saved it has printed it, but
   * for what is still due. It was, where the courses before it have left the ticket: the service says so until the course is
   * called, afterwards nobody knows.
   */
  async function missingOf(order: OrderRecord, course: number): Promise<Missing> {
    const printed = await tracker.getSnapshot(order.id);
    // A bon of the course that has failed is printed again by whoever calls for it.
    const lines = itemsOfCourse(await tracker.getLacking(order.id, order.items, fireKey(course)), course);
    if (course > (lowestCourse(order.items) ?? 0) || order.heldCourses?.includes(course)) return { lines };
    const due = linesWithin(aggregate((await dueOf(order.id)).flatMap((note) => note.lines)), lines);
    const hasFirstLeft = hasEarlierCourse(printed, course) || (await havePartsLeft(order.id));
    return due.length || !hasFirstLeft ? { lines: due } : { lines, isInDoubt: true };
  }

  /**
   * What a fire tells the service: whether this register prints all of the course. What is due then is on disk, by the ticket
   * as it is shown while nobody can read it.
   */
  async function prepareLocalFire(orderId: string, course: number, shown?: OrderRecord) {
    markLocalFire(orderId, course);
    const deviceId = await dependencies.getDeviceId().catch(() => null);
    const answer = (printedLocally: boolean) => ({ printedLocally, deviceId });
    if (!dependencies.isSplitActive() || !hasPrinter()) return answer(false);
    const printOf = async (order: OrderRecord) => {
      if (isCancelled(order) || !bons.isEffectiveFor(order.items)) return answer(false);
      const { lines } = await missingOf(order, course);
      await noteDueFirst(orderId, { key: fireKey(course), by: 'fire', lines });
      return answer(allItemsRouted(lines, dependencies.getPrinters()));
    };
    try {
      const order = await dependencies.loadOrder(orderId);
      return order ? await printOf(order) : answer(false);
    } catch (error) {
      // It prints the course as soon as it can read the ticket: the others must not do so as well.
      const known = shown ? await printOf(shown) : answer(false);
      log(
        `Gang ${course}: Vorprüfung für den Abruf fehlgeschlagen (${messageOf(error)}) — printedLocally=${known.printedLocally}.`,
      );
      return known;
    }
  }

  /** The register that called the course prints it; what this one knows of the ticket follows. */
  async function notePrintedElsewhere(orderId: KitchenRun, course: number, printed: LineCounts | null) {
    // An earlier call from here may never have reached the service.
    const ownCall = (await dueOf(orderId)).find(({ key }) => key === fireKey(course));
    if (ownCall?.by === 'fire') await settleDue(orderId, fireKey(course));
    if (!printed) {
      log(`Gang ${course} (${orderId}): vom abrufenden Gerät gedruckt — hier kein Druckstand, nichts zu vermerken.`);
      return none('printed_elsewhere');
    }
    const load = () => dependencies.loadOrder(orderId).catch(() => null);
    const order = (await load()) ?? (await sleep(LOAD_AGAIN_MS).then(load));
    if (!order) {
      log(`Gang ${course} (${orderId}): vom abrufenden Gerät gedruckt — Bestellung nicht ladbar, nichts vermerkt.`);
      return none('printed_elsewhere');
    }
    const lines = itemsOfCourse(await tracker.getLacking(orderId, order.items), course);
    if (lines.length) await tracker.markSubset(orderId, lines, order.items);
    log(
      `Gang ${course} von Bon ${labelOf(order)}: vom abrufenden Gerät gedruckt — hier nicht gedruckt, ${lines.length} Position(en) als gedruckt vermerkt.`,
    );
    return { status: 'printed_elsewhere', count: lines.length } as const;
  }

  /** The lines of other courses that are still to be called. */
  async function waitingOf(order: OrderRecord, course: number, missing: OrderLine[], known: readonly number[] | null) {
    const others = missing.filter((line) => courseOf(line) !== course);
    const held = known ?? (await bons.courseStateOf(order))?.held ?? null;
    return held ? itemsOfCourses(others, held) : heldItems(others, [course], order.items);
  }

  function tellFailure(
    order: OrderRecord | null,
    orderId: string,
    course: number,
    printers: string[],
    again: () => void,
  ) {
    alertPrintFailed({
      orderId,
      label: order ? labelOf(order) : '',
      course,
      printers,
      isUnread: !order && !printers.length,
      retry: again,
      close: () => void closeDue(orderId, fireKey(course), 'closed'),
    });
  }

  async function decide(orderId: KitchenRun, course: number, request: FiredCourseRequest, isLocal: () => boolean) {
    if (!dependencies.isSplitActive()) return none('inactive');
    const firedHere =
      request.source === 'local' ||
      isLocal() ||
      wasFiredHere(orderId, course) ||
      (!!request.deviceId && request.deviceId === (await dependencies.getDeviceId().catch(() => null)));
    const printed = await tracker.getSnapshot(orderId);
    if (request.printedLocally && !firedHere) return notePrintedElsewhere(orderId, course, printed);
    if (!hasPrinter()) return none('no_printer');
    if (!firedHere && !printed && (request.source === 'catchup' || !(await dependencies.isQuindleChannelEnabled())))
      return none('not_eligible');

    // What was called while this register was cut off may have come out at another one.
    let isCopy = !!request.isCopy || request.source === 'catchup';
    const again = (source: FiredCourseRequest['source']) => () =>
      void maybePrintFiredCourse(orderId, course, { source, printedLocally: false, deviceId: null, isCopy });
    const order = await dependencies.loadOrder(orderId).catch((error) => {
      log(`Gang ${course}: Bestellung ${orderId} nicht ladbar (${messageOf(error)}).`);
      return null;
    });
    if (!order) {
      tellFailure(null, orderId, course, [], again(firedHere ? 'local' : request.source));
      return none('load_failed');
    }
    if (isCancelled(order)) {
      await settleDue(orderId, fireKey(course));
      return none('cancelled');
    }
    if (!bons.isEffectiveFor(order.items)) return none('inactive');
    const { lines, isInDoubt } = await missingOf(order, course);
    if (!lines.length) {
      await settleDue(orderId, fireKey(course));
      return none('nothing_to_print');
    }

    const missing = await tracker.getLacking(orderId, order.items);
    const waiting = await waitingOf(order, course, missing, request.heldCourses ?? null);
    if (!(await isPrintedHere({ ...order, run: orderId })) && !printed)
      await countOthersPrint(orderId, order.items, itemsOfCourses(order.items, [course, ...waiting.map(courseOf)]));
    isCopy ||= !!isInDoubt;
    const bon = { ...order, run: orderId, ...(isCopy && { reprintBon: true }) };
    // Another register may have called it: so far nothing on disk tells of it.
    await notePrint(orderId, fireKey(course), lines, 'fire');
    const outcome = await bons.printGroups(bon, lines, {
      waiting,
      businessName: dependencies.restaurantName(),
      isFollowUp: () => false,
    });
    // In one step on the disk.
    await Promise.all([
      noteOutcome(orderId, fireKey(course), outcome),
      tracker.markSubset(orderId, outcome.printed, order.items),
    ]);
    if (!outcome.failed.length) return { status: 'printed', count: outcome.printed.length } as const;
    tellFailure(order, orderId, course, outcome.failedPrinters, again('local'));
    return { status: 'print_failed', count: outcome.printed.length } as const;
  }

  /** The order's print place; after half a minute the course does not wait for it any longer. */
  async function claimed<Result>(orderId: string, work: () => Promise<Result>): Promise<Result> {
    const until = now() + CLAIM_WAIT_MS;
    let isMine = dependencies.tryClaimOrder(orderId);
    while (!isMine && now() < until) {
      await sleep(CLAIM_TRY_MS);
      isMine = dependencies.tryClaimOrder(orderId);
    }
    if (!isMine) log(`Bestellung ${orderId}: Druck-Platz blieb belegt — Gang wird trotzdem gedruckt.`);
    try {
      return await work();
    } finally {
      if (isMine) dependencies.releaseOrder(orderId);
    }
  }

  async function printCourse(orderId: KitchenRun, course: number, request: FiredCourseRequest, isLocal: () => boolean) {
    try {
      const result = await decide(orderId, course, request, isLocal);
      if (result.status !== 'not_eligible' || !isLocal()) return result;
      return await decide(orderId, course, { ...request, source: 'local', printedLocally: false }, isLocal);
    } catch (error) {
      log(`Gang ${course} (${orderId}): Druck beim Abruf fehlgeschlagen (${messageOf(error)}).`);
      const again = () => void maybePrintFiredCourse(orderId, course, { source: 'local' });
      tellFailure(null, orderId, course, [messageOf(error) || '?'], again);
      return none('print_failed');
    }
  }

  /** Prints what the kitchen lacks of a course that was called. Whoever hears of the same call meanwhile joins in. */
  function maybePrintFiredCourse(
    orderId: string,
    wanted: number,
    request: FiredCourseRequest,
  ): Promise<FiredCourseResult> {
    const [course] = toCourseSet([wanted]);
    if (!orderId || !course || !dependencies.isSplitActive()) return Promise.resolve(none('inactive'));
    const key = keyOf(orderId, course);
    const running = underWay.get(key);
    if (running) {
      running.isLocallyRequested ||= request.source === 'local';
      return running.result;
    }
    const isLocal = () => work.isLocallyRequested;
    // The calls of one order follow each other; only then each waits for the claim, and with it for its run.
    const result = calls
      .take([orderId], () =>
        claimed(orderId, () => kitchenRun(orderId, (run) => printCourse(run, course, request, isLocal))),
      )
      .finally(() => underWay.delete(key));
    const work: Work = { isLocallyRequested: request.source === 'local', result };
    underWay.set(key, work);
    return result;
  }

  return { markLocalFire, clearLocalFire, prepareLocalFire, maybePrintFiredCourse };
}
