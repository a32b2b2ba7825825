import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { now, sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { getDeviceId } from '../../service/deviceIdentity.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrders } from '../../service/orders/readOrder.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { areFeaturesKnown, useFeaturesStore } from '../../shop/featuresStore.ts';
import { printKitchenBonsOnly } from '../orderPrintJobs.ts';
import { usePrinterStore } from '../printerStore.ts';
import { withTroubles } from '../printerTrouble.ts';
import { releaseOrder, tryClaimOrder } from '../printMemories.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { createCourseBons } from './courseBons.ts';
import { createCourseCatchUp } from './courseCatchUp.ts';
import type { CoursePrintDependencies, CoursePrintFailure, CourseState } from './coursePrintDependencies.ts';
import { createFiredCourses } from './firedCourses.ts';
import { loadKitchenOrder } from './loadKitchenOrder.ts';
import {
  getLackingLines,
  getPrintedSnapshot,
  hasAnyPrintedSnapshot,
  markItemsPrintedExcept,
  markSubsetPrinted,
} from './printedLines.ts';

/*
 * The register's one engine for a kitchen that gets its bons course by course, and the ways into it. Parking, payments and
 * automatic prints call it within their run of the order; the course that was called opens its own.
 */

/** Whether the location's kitchen gets its bons course by course. */
export function isCoursePrintSplitActive(): boolean {
  const { coursePrintSplit, coursesEnabled } = useFeaturesStore.getState().features;
  return coursePrintSplit && coursesEnabled;
}

async function loadCourseState(ticketNumber: string): Promise<CourseState | null> {
  const { data } = await api.get<OrderRecord | null>(`/pos/tickets/${encodeURIComponent(ticketNumber)}`);
  if (!Array.isArray(data?.firedCourses)) return null;
  const { firedCourses, heldCourses } = data;
  return { fired: firedCourses.map(Number), held: Array.isArray(heldCourses) ? heldCourses.map(Number) : [] };
}

export const businessName = (): string => useAuthStore.getState().user?.restaurant?.name || 'Restaurant';

function failureText({ label, course, printers, isUnread }: CoursePrintFailure, t: Translate): string {
  if (isUnread) return t('course_print_load_failed', { n: course ?? '' });
  const where = { ticket: label || '—', printers: printers.join(', ') || '—' };
  const text =
    course === null ? t('kitchen_print_failed_msg', where) : t('course_print_failed_msg', { n: course, ...where });
  return withTroubles(text, printers);
}

function alertPrintFailed(failure: CoursePrintFailure): void {
  const { t } = useLanguageStore.getState();
  try {
    showAlert(t('print_failed'), failureText(failure, t), [
      { label: t('close'), kind: 'cancel', ...(failure.close && { onPress: failure.close }) },
      { label: t('print_retry'), onPress: failure.retry },
    ]);
  } catch (error) {
    console.warn('[coursePrint] failure alert failed:', messageOf(error));
  }
}

/** Prints for a kitchen that gets its bons course by course. */
export function createCoursePrintEngine(dependencies: CoursePrintDependencies) {
  const bons = createCourseBons(dependencies);
  const fired = createFiredCourses(dependencies, bons);
  return { ...bons, ...fired, ...createCourseCatchUp(dependencies, fired.maybePrintFiredCourse) };
}

const engine = createCoursePrintEngine({
  isSplitActive: isCoursePrintSplitActive,
  getPrinters: () => usePrinterStore.getState().printers,
  isQuindleChannelEnabled: () => getAutoPrintChannelEnabled('quindle'),
  getDeviceId,
  loadOrder: loadKitchenOrder,
  loadCourseState,
  loadOpenTickets: async () => readOrders((await api.get('/pos/tickets?tab=bon')).data),
  tracker: {
    hasAny: hasAnyPrintedSnapshot,
    getSnapshot: getPrintedSnapshot,
    getLacking: getLackingLines,
    markExcept: markItemsPrintedExcept,
    markSubset: markSubsetPrinted,
  },
  printBons: printKitchenBonsOnly,
  restaurantName: businessName,
  alertPrintFailed,
  tryClaimOrder,
  releaseOrder,
  log: (text) => console.log(`[coursePrint] ${text}`),
  now,
  sleep,
});

/** Whether the kitchen gets these lines course by course. */
export const isCoursePrintEffective = engine.isEffectiveFor;
/** The courses of a ticket that were called, as far as these lines depend on them; null when nobody knows. */
export const { firedCoursesFor, printSomeItems } = engine;
export const printKitchenPerCourse = engine.printKitchenItems;
export const printKitchenOnPayment = engine.printOnPayment;
export const printKitchenForPaidSplitPart = engine.printPaidSplitPart;
export const markTransferTargetPrinted = engine.markTransferTarget;

/** Before a course is called for here: whether this register prints all of it. */
export const prepareLocalCourseFire = engine.prepareLocalFire;
/** The course was not called for after all; or nobody knows. */
export const clearLocalCourseFire = engine.clearLocalFire;
export const { maybePrintFiredCourse, catchUpFiredCourses } = engine;

const KITCHEN_WAIT_MS = 3000;

/**
 * Right after the start a new register knows neither the location's features nor its printers. What it told the others then
 * about who prints a course would not be what it does itself a moment later, and the kitchen would cook it twice.
 */
export async function knowKitchen(): Promise<void> {
  const features = useFeaturesStore.getState();
  const { printers, syncWithServer } = usePrinterStore.getState();
  const loads = [!areFeaturesKnown(features) && features.load(), !printers.length && syncWithServer()];
  if (loads.some(Boolean)) await Promise.race([Promise.allSettled(loads), sleep(KITCHEN_WAIT_MS)]);
}

const FEATURES_WAIT_MS = 5000;

/** Prints the courses that were called while the register had no connection. Never fails. */
export async function onSocketConnectedCatchUp(): Promise<void> {
  if (!areFeaturesKnown(useFeaturesStore.getState())) await sleep(FEATURES_WAIT_MS);
  await catchUpFiredCourses().catch(() => 0);
}
