import { isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { nexiLog } from './nexiLog.ts';

/** A credit that the terminal carried out and that no booking knows yet. */
export interface NexiUnbookedRefund {
  /** Names the refund; empty when it had no name. */
  reference: string;
  amountCents: number;
  requestId: string;
  /** ISO time. */
  at: string;
}

const MOST = 20;

const refunds = storedList<NexiUnbookedRefund>('nexi_refund_unbooked_v1', (stored) =>
  isRecord(stored) && typeof stored.reference === 'string' && typeof stored.amountCents === 'number'
    ? (stored as unknown as NexiUnbookedRefund)
    : undefined,
);

/** Rejects when the device cannot read them: a credit must not be forgotten, or the card gets it twice. */
export const readNexiRefundUnbooked = (): Promise<NexiUnbookedRefund[]> => refunds.read();

export async function rememberNexiRefundUnbooked(refund: NexiUnbookedRefund): Promise<void> {
  const stored = await refunds.change((known) =>
    known.some(({ requestId }) => requestId === refund.requestId) ? known : [...known, refund].slice(-MOST),
  );
  if (!stored) nexiLog('REFUND UNBOOKED', 'Schreiben fehlgeschlagen');
}

export const findNexiRefundUnbooked = async (
  reference: string,
  amountCents: number,
): Promise<NexiUnbookedRefund | undefined> =>
  (await refunds.read()).find((refund) => refund.reference === reference && refund.amountCents === amountCents);

/** The refund is booked. */
export const forgetNexiRefundUnbooked = async (reference: string): Promise<void> =>
  void (await refunds.change((known) => known.filter((refund) => refund.reference !== reference)));
