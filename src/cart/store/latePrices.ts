import type { CartState } from './cartState.ts';

/** What the load of a business customer's prices came to. */
export interface LoadedPrices {
  change: Partial<Pick<CartState, 'customerPrices' | 'customerPricesStatus'>>;
  /** What to tell the cashier once it counts. */
  toastKey?: string;
}

let late: LoadedPrices | null = null;

/** Keeps what was loaded while the prices are held, since it would change what the customer is paying. */
export function keepLatePrices({ change, toastKey }: LoadedPrices): void {
  late = { change: { ...late?.change, ...change }, toastKey };
}

export const latePriceList = (): CartState['customerPrices'] => late?.change.customerPrices ?? null;

/** Gives what was kept, once. */
export function takeLatePrices(): LoadedPrices | null {
  const taken = late;
  late = null;
  return taken;
}
