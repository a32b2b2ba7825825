import { localDay } from '../../../platform/localDay.ts';
import { fieldsOf, isRecord } from '../../../platform/outsideData.ts';
import { closedDayOf } from './daySections.ts';
import { type DayData, figureOf } from './figures.ts';

export type ZReportBasis = 'close+summary' | 'close-only' | 'summary-only';

export interface MergedZReport {
  data: DayData;
  basis: ZReportBasis;
  reason: 'merged' | 'no_close_response' | 'no_summary' | 'backdated' | 'resealed' | 'other_day' | 'totals_differ';
  /** What the summary gave to the close. */
  filled: string[];
}

/** What the close may lack, and the name under which its `detail` can hold it all the same. */
const FILLED_FROM_SUMMARY: readonly (readonly [field: string, inDetail?: string])[] = [
  ['sinceDate'],
  ['onlineShop'],
  ['totalTipsCents', 'totalTipsCents'],
  ['expectedCashCents', 'expectedCashCents'],
  ['openingCashCents'],
  ['cashSkimCents'],
  ['purchasePayoutCashCents'],
  ['purchaseCount'],
  ['totalDiscountCents'],
  ['cancellationCount'],
  ['cancellationCents'],
  ['guestCount'],
  ['invoicePendingCents'],
  ['voucherRedeemedCents'],
  ['voucherSoldCents'],
  ['breakdown', 'paymentTypes'],
  ['userBreakdown', 'staff'],
  ['taxBreakdown', 'taxes'],
  ['staffBreakdown', 'staff'],
  ['cardBrandBreakdown', 'cardBrands'],
  ['fulfillmentBreakdown', 'fulfillment'],
];

const isSameFigure = (one: unknown, other: unknown): boolean =>
  figureOf(one) !== null && figureOf(one) === figureOf(other);

/** Why the summary does not speak of what was sealed; null when it does. */
function whyNot(answer: DayData, summary: unknown, now: Date): MergedZReport['reason'] | null {
  if (!isRecord(summary)) return 'no_summary';
  if (answer.backdated === true) return 'backdated';
  if (answer.resealedEmptyClose === true) return 'resealed';
  const day = closedDayOf(answer);
  if (day && day !== localDay(now) && day !== now.toISOString().slice(0, 10)) return 'other_day';
  const sameTotals = ['totalRevenueCents', 'orderCount'].every((field) => isSameFigure(answer[field], summary[field]));
  return sameTotals ? null : 'totals_differ';
}

/**
 * What a Z report prints: the sealed figures, and what they lack from the summary that was read right before the close,
 * as long as both speak of the same day and the same sales.
 */
export function mergeZReportData(closeAnswer: unknown, summary: unknown, now: Date): MergedZReport {
  if (!isRecord(closeAnswer))
    return { data: { ...fieldsOf(summary) }, basis: 'summary-only', reason: 'no_close_response', filled: [] };
  const reason = whyNot(closeAnswer, summary, now);
  if (reason) return { data: { ...closeAnswer }, basis: 'close-only', reason, filled: [] };

  const detail = fieldsOf(closeAnswer.detail);
  const known = fieldsOf(summary);
  const isCovered = (inDetail: string) => Array.isArray(detail[inDetail]) || figureOf(detail[inDetail]) !== null;
  const filled = FILLED_FROM_SUMMARY.filter(
    ([field, inDetail]) => closeAnswer[field] == null && known[field] != null && !(inDetail && isCovered(inDetail)),
  ).map(([field]) => field);
  const data = { ...closeAnswer, ...Object.fromEntries(filled.map((field) => [field, known[field]])) };
  return { data, basis: 'close+summary', reason: 'merged', filled };
}
