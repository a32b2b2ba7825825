import { useEffect, useEffectEvent } from 'react';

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

/** True when somebody asked for it. */
export function offerCustomerScan(customerNumber: string): boolean {
  const newest = asking.at(-1);
  newest?.(customerNumber);
  return newest !== undefined;
}
