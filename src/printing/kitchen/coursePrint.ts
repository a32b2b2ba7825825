import { getDeviceId } from '../../service/deviceIdentity.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';

/** Whether the location's kitchen gets its bons course by course. */
export function isCoursePrintSplitActive(): boolean {
  const { coursePrintSplit, coursesEnabled } = useFeaturesStore.getState().features;
  return coursePrintSplit && coursesEnabled;
}

/** Before a course is called for here: whether this register prints it. It prints no courses yet. */
export const prepareLocalCourseFire = async (
  _orderId: string,
  _course: number,
): Promise<{ printedLocally: boolean; deviceId: string | null }> => ({
  printedLocally: false,
  deviceId: await getDeviceId().catch(() => null),
});

/** The course was not called for after all. */
export const clearLocalCourseFire = (_orderId: string, _course: number): void => {};

/** Prints what was called for elsewhere, and answers how many courses that were. Courses are not printed yet. */
export const catchUpFiredCourses = async (_openTickets: readonly OrderRecord[]): Promise<number> => 0;

export interface FiredCourseRequest {
  source: 'socket' | 'local' | 'catchup';
  printedLocally: boolean;
  deviceId: string | null;
  heldCourses?: number[] | null;
}

/** Prints the lines of a fired course that this register has not printed. Courses are not printed yet. */
export const maybePrintFiredCourse = async (
  _orderId: string,
  _course: number,
  _request: FiredCourseRequest,
): Promise<{ status: string; count: number }> => ({ status: 'inactive', count: 0 });

/** Prints the courses that were fired while the register had no connection. Never fails. */
export const onSocketConnectedCatchUp = (): void => {};

/** What the kitchen printed of a sale that was paid, course by course. */
export interface CoursePrintResult {
  printed: number;
  withheld: number;
  failed: number;
  failedPrinters: string[];
  heldCourses: number[];
}

/** Prints the courses of a paid order; null where bons do not come course by course, which no location has yet. */
export const printKitchenOnPayment = async (_sale: {
  order: OrderRecord;
  restaurantName: string;
}): Promise<CoursePrintResult | null> => null;

/** The same for the part of a split bill that was paid. */
export const printKitchenForPaidSplitPart = async (_part: {
  order: OrderRecord;
  originalOrderId: string | null;
  restaurantName: string;
}): Promise<CoursePrintResult | null> => null;
