import { sleep } from '../platform/clock.ts';
import type { CardProvider } from './cardProviders.ts';

/** What can be at work for a payment. */
export type TerminalKind = Lowercase<CardProvider> | 'cashrecycler';

const locks = new Map<number, TerminalKind>();
let lastNumber = 0;

/** Marks a payment step on a terminal or cash device as running; the answer ends exactly this one. */
export function acquireTerminalLock(kind: TerminalKind): () => void {
  const number = ++lastNumber;
  locks.set(number, kind);
  return () => void locks.delete(number);
}

/** Whether a payment step on any device is running. */
export const isCardPaymentActive = (): boolean => locks.size > 0;

const ASK_AGAIN_MS = 1000;

/** Waits until no payment step runs and nothing else keeps the terminal busy, such as a refund, which takes no lock. */
export async function whenTerminalRests(isBusy: () => boolean | Promise<boolean> = () => false): Promise<void> {
  while ((await isBusy()) || isCardPaymentActive()) await sleep(ASK_AGAIN_MS);
}
