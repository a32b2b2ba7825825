import { isRecord } from '../../platform/outsideData.ts';
import { storedTable } from '../../platform/storedValues.ts';
import { type CardRefundDoneRecord, withDoneLeg } from './cardRefundDone.ts';

/*
 * The credit that a terminal was asked for and whose outcome nobody has noted yet. It is on disk before the terminal is
 * asked, so that a kill or a lost answer leaves a trace.
 */

/** All that is needed to note the credit as done. */
export interface OpenCardRefund {
  orderId: string;
  paymentId: string;
  cents: number;
  provider: string | null;
  /** What the register called the refund. */
  key: string;
  /** By a plan of the service, which may name several cards. */
  planned: boolean;
  /** No card comes after it. */
  last: boolean;
  /** "Visa ···4242" */
  card: string;
  /** ISO time. */
  at: string;
}

const table = storedTable<OpenCardRefund>('refund_card_open_v1', (stored) =>
  isRecord(stored) && typeof stored.paymentId === 'string' && typeof stored.cents === 'number'
    ? (stored as unknown as OpenCardRefund)
    : undefined,
);

/** Rejects when the device cannot read it. */
export async function readOpenCardRefund(orderId: string): Promise<OpenCardRefund | null> {
  const records = await table.read();
  return Object.hasOwn(records, orderId) ? (records[orderId] ?? null) : null;
}

export const forgetOpenCardRefund = async (orderId: string): Promise<void> =>
  void (await table.change(({ [orderId]: _settled, ...others }) => others));

/** Answers whether it is on disk; if not, the terminal must not be asked, and an earlier try is as open as before. */
export async function rememberOpenCardRefund(open: OpenCardRefund): Promise<boolean> {
  const { orderId } = open;
  const { [orderId]: earlier } = table.current();
  if (await table.change((records) => ({ ...records, [orderId]: open }))) return true;
  if (earlier) void table.change((records) => ({ ...records, [orderId]: earlier }));
  else void forgetOpenCardRefund(orderId);
  return false;
}

/** What has gone back to cards, once this credit is done. */
export const doneWith = (
  before: CardRefundDoneRecord | null,
  { orderId, paymentId, cents, provider, key, planned, last }: OpenCardRefund,
  ref: string,
): CardRefundDoneRecord =>
  planned
    ? withDoneLeg(before, orderId, { paymentId, cents, ref, provider, key }, last)
    : { orderId, ref, cents, provider: provider ?? '' };
