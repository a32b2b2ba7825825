import { isRecord } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';

const UNBOOKED_KEY = 'cashrecycler_unbooked';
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

/** The records on the device, as far as they can be read. */
export async function readUnbookedRecords(): Promise<Partial<UnbookedCash>[]> {
  const records = await storage.getJson(UNBOOKED_KEY);
  return Array.isArray(records) ? records.filter(isRecord) : [];
}

/** Adds a record to those on the device; the selling screen lists them when it opens. False: it could not be kept. */
export async function persistUnbookedRecord(record: UnbookedCash): Promise<boolean> {
  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    try {
      const records: unknown = JSON.parse((await storage.get(UNBOOKED_KEY)) ?? '[]');
      if (!Array.isArray(records)) throw new Error('not a list');
      await storage.set(UNBOOKED_KEY, JSON.stringify([...records, record]));
      return true;
    } catch {
      console.warn('[CashRecycler] orphan-record persist attempt', attempt, 'failed');
    }
  }
  return false;
}
