/*
 * Turns the service's answers about stock movements into typed values, and has the labels, sums
 * and times that screen and paper share. Answers come in as unknown and are read field by field,
 * so the rest of the code needs no checks of its own.
 */
import type { Translate } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { fieldsOf, isRecord, recordsOf, textOf } from '../../platform/outsideData.ts';

/** One change of a product's stock. */
export interface StockMovement {
  /**
   * The place in the list where the service gives no id, as list items need a key.
   */
  id: string;
  createdAt: string;
  productName: string;
  /** Above 0 something came in. */
  quantityDelta: number;
  /**
   * The stock after this change.
   */
  newQuantity: number;
  reason: string;
  userName: string;
  notes: string;
}

export interface MovementTotals {
  /**
   * In totals, what came in is counted as 0 or more and what went out as 0 or less, so the net is
   * their plain sum.
   */
  inQty: number;
  outQty: number;
  netQty: number;
  count: number;
}

export const ALL_REASONS = 'all';

/** By which the list can be filtered. */
export const MOVEMENT_REASONS = [
  'POS_SALE',
  'RECEIPT',
  'RETURN',
  'TRANSFER_IN',
  'TRANSFER_OUT',
  'ADJUSTMENT',
  'INVENTORY',
] as const;

/** What a code means; the code itself where nobody knows, and "-" without one. */
export function reasonLabel(code: string, t: Translate): string {
  // A missing text is recognised by t giving back the key itself. An empty code makes the key
  // "wms_reason_", falls back to the empty code and so ends as "-".
  const key = `wms_reason_${code.toLowerCase()}`;
  const label = t(key);
  return (label === key ? code : label) || '-';
}

export const readMovements = (answer: unknown): StockMovement[] =>
  recordsOf(fieldsOf(answer).movements).map((movement, at) => ({
    id: textOf(movement.id) || String(at),
    createdAt: textOf(movement.createdAt),
    productName: textOf(movement.productName),
    quantityDelta: amountOf(movement.quantityDelta),
    newQuantity: amountOf(movement.newQuantity),
    reason: textOf(movement.reason),
    userName: textOf(movement.userName),
    notes: textOf(movement.notes),
  }));

export function readTotals(answer: unknown): MovementTotals | null {
  const { totals } = fieldsOf(answer);
  // Null tells an answer without totals from one whose totals are 0.
  if (!isRecord(totals)) return null;
  const { inQty, outQty, netQty, count } = totals;
  return { inQty: amountOf(inQty), outQty: amountOf(outQty), netQty: amountOf(netQty), count: amountOf(count) };
}

export function sumMovements(movements: readonly StockMovement[]): MovementTotals {
  const changes = movements.map(({ quantityDelta }) => quantityDelta);
  const sum = (wanted: (change: number) => boolean) =>
    changes.filter(wanted).reduce((total, change) => total + change, 0);
  const inQty = sum((change) => change > 0);
  // Changes of 0 fall in here without altering the sum. For 3, -1 and 0 the result is 3 in, -1
  // out, 2 net and a count of 3.
  const outQty = sum((change) => change <= 0);
  return { inQty, outQty, netQty: inQty + outQty, count: movements.length };
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** "05.03. 14:07" on this device's clock; "-" for what is no time. */
export function fmtDateTime(createdAt: string): string {
  const time = new Date(createdAt);
  if (Number.isNaN(time.getTime())) return '-';
  const day = `${twoDigits(time.getDate())}.${twoDigits(time.getMonth() + 1)}.`;
  return `${day} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}
