import { type Fields, fieldsOf, recordsOf, textOrNull } from '../../platform/outsideData.ts';
import { decodedSegment, type OfflineQueueEntry } from './offlineQueueEntry.ts';
import { OPEN_REGISTER_PATH } from './registerOpening.ts';
import { hasPaymentShare } from './replayRules.ts';

/** What a person recognises a queued or refused write by. */
export interface EntrySummary {
  ticketNumber: string | null;
  tableNumber: string | null;
  customerName: string | null;
  amountCents: number | null;
  withPayment: boolean;
  itemCount: number | null;
  /** It begins the register day. */
  isOpening: boolean;
  /** The first letters of its id, for a talk with support. */
  offlineRef: string;
}

const finite = (value: unknown): number => (Number.isFinite(value) ? (value as number) : 0);
const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);

export function summarizeEntry({ id, url, data }: Pick<OfflineQueueEntry, 'id' | 'url' | 'data'>): EntrySummary {
  const isOpening = url === OPEN_REGISTER_PATH;
  const body = fieldsOf(data);
  const ticketInPath = /^\/pos\/tickets\/([^/?]+)/.exec(url)?.[1];
  return {
    ticketNumber: ticketInPath ? decodedSegment(ticketInPath) : textOrNull(body.ticketNumber),
    tableNumber: textOrNull(body.tableNumber),
    customerName: typeof body.customerName === 'string' ? textOrNull(body.customerName) : null,
    amountCents: isOpening ? finite(body.openingCashCents) : amountCentsOf(body),
    withPayment: hasPaymentShare(data),
    itemCount: Array.isArray(body.items) ? body.items.length : null,
    isOpening,
    offlineRef: id.slice(0, 8),
  };
}

function amountCentsOf(body: Fields): number | null {
  const payments = recordsOf(body.payments);
  if (payments.length > 0)
    return sum(payments.map(({ amountCents, tipCents }) => finite(amountCents) + finite(tipCents)));
  if (finite(body.amountCents) > 0) return finite(body.amountCents) + finite(body.tipCents);
  const subtotal = sum(recordsOf(body.items).map(({ lineSubtotalCents }) => finite(lineSubtotalCents)));
  return subtotal > 0 ? Math.max(0, subtotal - finite(body.discountCents)) : null;
}
