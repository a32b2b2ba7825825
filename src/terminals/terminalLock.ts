export type TerminalKind = 'worldline' | 'postfinance' | 'nexi' | 'sumup' | 'cashrecycler';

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
