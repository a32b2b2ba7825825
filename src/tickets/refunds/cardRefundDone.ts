import { now } from '../../platform/clock.ts';
import { isRecord, textOf } from '../../platform/outsideData.ts';
import { storedTable } from '../../platform/storedValues.ts';
import { refundCentsOf } from './refundLegs.ts';

/*
 * What has already gone back to cards and is not booked yet. It is on disk before anything else happens, so that a refund
 * that was cut off goes on where it stopped and credits no card twice.
 */

export const CARD_REFUND_DONE_KEY = 'refund_card_done_v1';

export interface DoneLeg {
  paymentId: string;
  cents: number;
  /** What the terminal calls the refund, or "manual". */
  ref: string;
  provider: string | null;
  /** What the register called it. */
  key: string;
}

export interface CardRefundDoneRecord {
  orderId: string;
  /** Of the first card. */
  ref: string;
  /** Of all cards together. */
  cents: number;
  provider: string;
  /** Absent where the service gave no plan: then there was only one card. */
  legs?: DoneLeg[];
  /** No further card will get anything: only the booking is missing. */
  complete?: boolean;
  /** ISO time. */
  ts?: string;
}

type Done = CardRefundDoneRecord | null;

const table = storedTable<CardRefundDoneRecord>(CARD_REFUND_DONE_KEY, (stored) =>
  isRecord(stored) && typeof stored.cents === 'number' ? (stored as unknown as CardRefundDoneRecord) : undefined,
);

/** Rejects when the device cannot read it: that is no proof that no card got anything. */
export const readCardRefundDone = async (orderId: string): Promise<Done> => {
  const records = await table.read();
  return Object.hasOwn(records, orderId) ? (records[orderId] ?? null) : null;
};

const ATTEMPTS = 3;

/** Answers whether it is on disk. */
export async function rememberCardRefundDone(record: CardRefundDoneRecord): Promise<boolean> {
  const stamped = { ...record, ts: record.ts ?? new Date(now()).toISOString() };
  for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
    if (await table.change((records) => ({ ...records, [record.orderId]: stamped }))) return true;
    console.warn('[Refund] Merker «Karte erstattet» speichern, Versuch', attempt);
  }
  return false;
}

/** The refund is booked. */
export async function forgetCardRefundDone(orderId: string): Promise<void> {
  const forgotten = await table.change(({ [orderId]: _booked, ...others }) => others);
  if (!forgotten) console.warn('[Refund] Merker «Karte erstattet» entfernen');
}

export const doneLegsOf = (record: Done): DoneLeg[] =>
  Array.isArray(record?.legs)
    ? record.legs.filter((leg) => typeof leg?.paymentId === 'string' && refundCentsOf(leg.cents) > 0)
    : [];

export const isCardRefundComplete = (record: Done): boolean => !!record && (!record.legs || record.complete !== false);

/** The record after one more card got its money. */
export function withDoneLeg(record: Done, orderId: string, leg: DoneLeg, complete: boolean): CardRefundDoneRecord {
  const legs = [
    ...doneLegsOf(record?.orderId === orderId ? record : null),
    { ...leg, cents: refundCentsOf(leg.cents) },
  ];
  return {
    orderId,
    ref: textOf(legs[0]?.ref),
    provider: textOf(legs[0]?.provider),
    cents: doneCentsOf(legs),
    legs,
    complete,
  };
}

export const doneCentsOf = (legs: readonly DoneLeg[]): number =>
  legs.reduce((total, { cents }) => total + refundCentsOf(cents), 0);

/** What the booking says of the cards. */
export const cardRefundsBody = (legs: readonly DoneLeg[]) =>
  legs.map(({ paymentId, cents, provider, ref }) => ({
    paymentId,
    cents: refundCentsOf(cents),
    provider: provider || null,
    ref: ref ?? '',
  }));
