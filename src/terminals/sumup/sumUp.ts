import { fieldsOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';

const PENDING_KEY = 'sumup_pending_charge_v1';

/** A checkout on the card reader. It stands in the storage while the checkout runs. */
export interface SumUpPendingCharge {
  txId: string;
  amountCents: number;
  title: string;
  /** ISO time. */
  at: string;
}

export interface SumUpSession {
  available: boolean;
  configured: boolean;
  loggedIn: boolean;
  errorCode?: string;
  errorMessage?: string;
}

/** Whether this device can charge cards with a SumUp reader. None can yet. */
export const isSumUpAvailable = (): boolean => false;

/** Signs the reader in, unless it is. Never fails. */
export const ensureSumUpSession = async (_force?: boolean): Promise<SumUpSession> => ({
  available: false,
  configured: false,
  loggedIn: false,
});

export async function getSumUpPendingCharge(): Promise<SumUpPendingCharge | null> {
  const marker = await storage.getJson(PENDING_KEY);
  return typeof fieldsOf(marker).txId === 'string' ? (marker as SumUpPendingCharge) : null;
}

export const setSumUpPendingCharge = (marker: SumUpPendingCharge | null): Promise<void> =>
  (marker ? storage.set(PENDING_KEY, JSON.stringify(marker)) : storage.remove(PENDING_KEY)).catch(() => {});
