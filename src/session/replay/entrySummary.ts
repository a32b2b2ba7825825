/*
 * Reads a queued entry's URL and untyped body into facts to show. Small readers turn a wrong kind
 * of value into an empty object, an empty list, null or 0, so a malformed body leaves gaps in the
 * summary. The amount is taken from the first source in the body that has one.
 */
import type { OfflineQueueEntry } from '../offlineQueueEntry.ts';
import { hasPaymentShare } from './replayRules.ts';

/** What a person recognises a queued or refused write by. */
export interface EntrySummary {
  ticketNumber: string | null;
  tableNumber: string | null;
  customerName: string | null;
  amountCents: number | null;
  withPayment: boolean;
  itemCount: number | null;
  /** The first letters of its id, for a talk with support. */
  offlineRef: string;
}

type Fields = Record<string, unknown>;

const fieldsOf = (value: unknown): Fields => (typeof value === 'object' && value !== null ? (value as Fields) : {});
const listOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.map(fieldsOf) : []);
/**
 * The fallback tests the finished text, so the number 0 stays "0", while anything that prints as
 * empty text becomes null.
 */
const textOf = (value: unknown): string | null => (value === undefined || value === null ? '' : String(value)) || null;
const amountOf = (value: unknown): number => (Number.isFinite(value) ? (value as number) : 0);
const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);

export function summarizeEntry({ id, url, data }: Pick<OfflineQueueEntry, 'id' | 'url' | 'data'>): EntrySummary {
  const body = fieldsOf(data);
  const ticketInPath = /^\/pos\/tickets\/([^/?]+)/.exec(url)?.[1];
  return {
    ticketNumber: ticketInPath ? decoded(ticketInPath) : textOf(body.ticketNumber),
    tableNumber: textOf(body.tableNumber),
    customerName: typeof body.customerName === 'string' ? textOf(body.customerName) : null,
    amountCents: amountCentsOf(body),
    withPayment: hasPaymentShare(data),
    itemCount: Array.isArray(body.items) ? body.items.length : null,
    offlineRef: id.slice(0, 8),
  };
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    // A stray percent sign makes decodeURIComponent throw; the raw segment still identifies the
    // ticket.
    return segment;
  }
}

function amountCentsOf(body: Fields): number | null {
  const payments = listOf(body.payments);
  // Any listed payment settles the amount, tips included: 1000 with a tip of 200, plus 500, gives
  // 1700.
  if (payments.length > 0)
    return sum(payments.map(({ amountCents, tipCents }) => amountOf(amountCents) + amountOf(tipCents)));
  if (amountOf(body.amountCents) > 0) return amountOf(body.amountCents) + amountOf(body.tipCents);
  const subtotal = sum(listOf(body.items).map(({ lineSubtotalCents }) => amountOf(lineSubtotalCents)));
  // Subtotals of 1200 less a discount of 1500 give 0, not -300; without a positive subtotal the
  // amount is null.
  return subtotal > 0 ? Math.max(0, subtotal - amountOf(body.discountCents)) : null;
}
