import { isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';

const ATTEMPTS = 3;

/** Cash that the cash recycler took in for a sale that is not booked. */
export interface UnbookedCash {
  /** The recycler's transaction. */
  seqNo: string;
  cashInCents: number;
  cashOutCents: number;
  /** What was due. */
  amountCents: number;
  ts: string;
  /** The recycler reported a failure after cash went in. */
  uncertain?: true;
}

const unbooked = storedList<Partial<UnbookedCash>>('cashrecycler_unbooked', (value) =>
  isRecord(value) ? value : undefined,
);

/** The records on the device, as far as they make sense. Rejects when the storage cannot be read. */
export const readUnbookedRecords = unbooked.read;

/** Puts a record among those on the device; the selling screen lists them when it opens. False: it is not kept there. */
export async function persistUnbookedRecord(record: UnbookedCash): Promise<boolean> {
  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    if (await unbooked.change((others) => [...others.filter(({ seqNo }) => seqNo !== record.seqNo), record]))
      return true;
    console.warn('[CashRecycler] orphan-record persist attempt', attempt, 'failed');
  }
  return false;
}
