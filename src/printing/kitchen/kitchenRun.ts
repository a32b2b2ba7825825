/*
 * The kitchen gets each line once. So whoever prints for it does three things in one run: works out what it lacks, prints
 * that, and notes what it has now. The runs of one order follow each other, whoever starts them:
 *
 *   await kitchenRun(order.id, async () => {
 *     const items = await computeUnprintedItems(order.id, order.items ?? []);
 *     const result = await printKitchenBonsOnly({ ...order, items, followUpBon: true });
 *     await markItemsPrinted(order.id, order.items ?? [], readAt);
 *   });
 *
 * Only the flow that begins it all opens a run: a park, a payment, an accept, an automatic print, a fired course. What is
 * called inside opens none of the same order, or it would wait for itself; the snapshots (`printedLines.ts`), the due lines
 * (`dueLines.ts`) and `printKitchenPerCourse` never open one. A claim (`printMemories.ts`) is taken before the run.
 */

/** The end of the last run of each order. */
const ends = new Map<string, Promise<void>>();

/** Does the work once all earlier runs of the order have ended, whether or not they succeeded. */
export function kitchenRun<Result>(orderId: string, work: () => Promise<Result>): Promise<Result> {
  const run = kitchenRunsEnded(orderId).then(work);
  const end = run.then(
    () => {},
    () => {},
  );
  ends.set(orderId, end);
  void end.then(() => ends.get(orderId) === end && ends.delete(orderId));
  return run;
}

/** Completes when the runs of the order that are under way or waiting now have ended. */
export const kitchenRunsEnded = (orderId: string): Promise<void> => ends.get(orderId) ?? Promise.resolve();
