import { messageOf } from '../../platform/errorMessage.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { codeForLog } from './cardCodes.ts';

/** What the service needs to make the code of a gift card. */
export interface GiftCardRequest {
  /** Rappen. */
  value: number;
  expiresAt?: string | undefined;
  description: string;
  /** Of the sale; the key of its booking while that waits for a connection. */
  orderId?: string | undefined;
}

/** The code that the next request carries. */
export interface CardCode {
  code: string;
  /** The service may know it already. */
  sent: boolean;
}

/** A gift card that was paid and has no code yet. */
export interface PendingGiftCard extends GiftCardRequest, CardCode {
  /** What the receipt is called, such as "#42". */
  bonRef: string;
  createdAt: string;
}

export const GIFTCARD_PENDING_KEY = 'giftcard_issue_pending_v1';
export const MOST_PENDING = 50;

const readEntry = (value: unknown): PendingGiftCard | undefined =>
  isRecord(value) && typeof value.code === 'string' && value.code && Number(value.value) > 0
    ? ({ ...value, value: Number(value.value), sent: value.sent === true } as PendingGiftCard)
    : undefined;

/** Oldest first. */
export const pendingGiftCards = storedList(GIFTCARD_PENDING_KEY, readEntry);

/** A list that cannot be read counts as empty. */
export async function readPendingGiftCards(): Promise<PendingGiftCard[]> {
  try {
    return await pendingGiftCards.read();
  } catch (error) {
    console.error('[Gutschein] vorgemerkte Codes nicht lesbar:', messageOf(error));
    return [];
  }
}

const without = (code: string) => (entries: PendingGiftCard[]) => entries.filter((entry) => entry.code !== code);

/** Puts a gift card at the end of the list, in place of `replaced`. Answers whether it is on disk. */
export async function rememberPendingGiftCard(entry: PendingGiftCard, replaced = entry.code): Promise<boolean> {
  const isStored = await pendingGiftCards.change((entries) =>
    [...without(replaced)(without(entry.code)(entries)), entry].slice(-MOST_PENDING),
  );
  if (!isStored) console.error('[Gutschein] Code NICHT vorgemerkt:', { ...entry, code: codeForLog(entry.code) });
  return isStored;
}

export async function forgetPendingGiftCard(code: string): Promise<void> {
  const isStored = await pendingGiftCards.change(without(code));
  if (!isStored) console.error('[Gutschein] vorgemerkten Code nicht entfernt:', codeForLog(code));
}
