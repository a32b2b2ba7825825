import { fieldsOf, isRecord, recordsOf } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import type { PaymentLeg } from './paymentLegs.ts';

const ATTEMPTS = 3;

/** As payments and legs name the cash recycler. */
export const CASH_RECYCLER = 'cashrecycler';

/** Cash that the cash recycler took in, or may have, for a sale that is not booked. */
export interface UnbookedCash {
  /** The recycler's transaction, as the register has sent it. */
  seqNo: string;
  cashInCents: number;
  cashOutCents: number;
  /** What was due. */
  amountCents: number;
  ts: string;
  /** Nobody has seen yet how the payment ended, or it ended badly after cash went in. */
  uncertain?: true;
  /** The recycler itself. */
  host?: string;
  device?: string;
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

/** What the recycler reports while it works. */
export const updateUnbookedRecord = (
  seqNo: string,
  reported: Pick<UnbookedCash, 'cashInCents' | 'cashOutCents'>,
): Promise<boolean> =>
  unbooked.change((records) => records.map((each) => (each.seqNo === seqNo ? { ...each, ...reported } : each)));

export const forgetUnbookedRecords = (seqNos: readonly unknown[]): Promise<boolean> =>
  unbooked.change((records) => records.filter(({ seqNo }) => !seqNos.includes(seqNo)));

/** What the recycler took in for a whole sale, as money that is collected. */
export const recyclerLeg = (
  type: { id: string; name: string } | null,
  amountCents: number,
  { givenCents, seqNo }: { givenCents: number; seqNo: string },
): PaymentLeg => ({
  paymentTypeId: type?.id ?? '',
  paymentTypeName: type?.name ?? '',
  isCash: true,
  amountCents,
  givenCents,
  reference: seqNo,
  terminalRef: seqNo,
  terminalProvider: CASH_RECYCLER,
});

/** The recycler's transactions that these payments or legs come from. */
export const recyclerNumbersOf = (payments: unknown): string[] =>
  recordsOf(payments)
    .filter(({ terminalProvider, terminalRef }) => terminalProvider === CASH_RECYCLER && terminalRef)
    .map(({ terminalRef }) => String(terminalRef));

/** The booking with this body has its cash: staff need not look for it any more. */
export async function forgetBookedCash(body: unknown): Promise<void> {
  const seqNos = recyclerNumbersOf(fieldsOf(body).payments);
  if (seqNos.length) await forgetUnbookedRecords(seqNos);
}
