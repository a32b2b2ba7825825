import { createTurns } from '../../platform/turns.ts';
import { readRecords } from './kitchenRecords.ts';

/*
 * The kitchen gets each line once. So whoever prints for it does three things in one run: works out what it lacks, prints
 * that, and notes what it has now. The runs of one order follow each other, whoever starts them:
 *
 *   await kitchenRun(order.id, (run) => printLacking({ ...order, run }, { dueKey, readAt }));
 *
 * What prints for the kitchen or notes what it has got asks for the run, which only `kitchenRun` hands out. Only the flow
 * that begins it all opens one: a park, a payment, an accept, an automatic print, a called course. What is handed a run
 * opens none, or it would wait for itself. A claim (`printMemories.ts`) is taken before the run.
 */

declare const isOpen: unique symbol;

/** The id of an order, of which a run is under way. */
export type KitchenRun = string & { readonly [isOpen]: true };

/** An order with its run; a sale that waits for the service has no id of its own yet. */
export type InRun<Order> = Order & { readonly run: KitchenRun };

const turns = createTurns();

/** One run for work on two orders. */
export const kitchenRunOfTwo = <Result>(
  one: string,
  other: string,
  work: (one: KitchenRun, other: KitchenRun) => Promise<Result>,
): Promise<Result> =>
  turns.take([one, other], () => readRecords().then(() => work(one as KitchenRun, other as KitchenRun)));

/** Does the work once all earlier runs of the order have ended, whether or not they succeeded. What is on record is known then. */
export const kitchenRun = <Result>(orderId: string, work: (run: KitchenRun) => Promise<Result>): Promise<Result> =>
  kitchenRunOfTwo(orderId, orderId, work);

/** Completes when the runs of the order that are under way or waiting now have ended. */
export const kitchenRunsEnded = turns.ended;
