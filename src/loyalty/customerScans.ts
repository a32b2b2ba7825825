import { useEffect, useEffectEvent } from 'react';
import { now } from '../platform/clock.ts';

type Take = (customerNumber: string) => void;

/** Who asks for a customer, the newest last. */
const asking: Take[] = [];

/** While it is shown, a dialog that asks for a customer takes the customer's code that is scanned, wherever the focus is. */
export function useCustomerScans(onScan: Take): void {
  const take = useEffectEvent(onScan);
  useEffect(() => {
    const ask: Take = (customerNumber) => take(customerNumber);
    asking.push(ask);
    return () => void asking.splice(asking.indexOf(ask), 1);
  }, []);
}

/** A scanner that still points at a phone reads it again. */
const READ_AGAIN_MS = 3000;
let last: { customerNumber: string; take: Take; at: number } | undefined;

/** True when somebody asked for it. Read again, it counts for nothing: the next sale may have begun. */
export function offerCustomerScan(customerNumber: string): boolean {
  const take = asking.at(-1);
  const isReadAgain = last?.customerNumber === customerNumber && now() - last.at < READ_AGAIN_MS;
  if (isReadAgain && (!take || take === last?.take)) return true;
  if (!take) return false;
  last = { customerNumber, take, at: now() };
  take(customerNumber);
  return true;
}
