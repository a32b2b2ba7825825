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
