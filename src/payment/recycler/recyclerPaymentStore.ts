import { create } from 'zustand';
import { surely } from '../../platform/surely.ts';
import {
  type CashRecyclerConfig,
  isUsableRecycler,
  resolveCashRecyclerConfig,
} from '../../terminals/recycler/recyclerConfig.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';

interface RecyclerPayment {
  /** The machine that takes cash here. */
  recyclerConfig: CashRecyclerConfig | null;
  /** The machine works, and the cashier watches it. */
  recyclerBusy: boolean;
  /** What went in so far; none before it takes cash. */
  progress: { dueCents: number; paidCents: number } | null;
  /** It has all of it: nothing is left to cancel. */
  isPaid: boolean;
}

export const useRecyclerPayment = create<RecyclerPayment>(() => ({
  recyclerConfig: null,
  recyclerBusy: false,
  progress: null,
  isPaid: false,
}));

/** At each opening of the payment dialog. Until the answer is there the last one holds: no key changes under the thumb. */
export async function loadRecyclerConfig(): Promise<void> {
  useRecyclerPayment.setState({ recyclerConfig: await surely(resolveCashRecyclerConfig) });
}

/** Whether cash for this sale goes into the machine. Parts of a payment are always counted by hand. */
export function useTakesCashAtMachine(): boolean {
  const hasMachine = useRecyclerPayment(({ recyclerConfig }) => isUsableRecycler(recyclerConfig));
  const { selectedType, isSplitMode } = usePaymentStore();
  const { pointsCoverAll, zeroSale } = usePaymentAmounts();
  return hasMachine && selectedType?.isCash === true && !isSplitMode && !pointsCoverAll && !zeroSale;
}
