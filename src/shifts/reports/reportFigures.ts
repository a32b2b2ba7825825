import { formatPercent } from './figureTexts.ts';
import { isOneDay, type Selection } from './reportPeriods.ts';
import type { ReportsSummary } from './reportsSummary.ts';

export interface Change {
  /** "+12.5%". */
  text: string;
  isRising: boolean;
}

/** How far a figure has moved; null when there is nothing to compare it with. */
export function changeOf(current: number, previous: number | undefined): Change | null {
  if (!previous || previous < 0) return null;
  const percent = ((current - previous) / previous) * 100;
  const isRising = percent >= 0;
  return { text: (isRising ? '+' : '') + formatPercent(percent), isRising };
}

export interface Trend {
  values: number[];
  maximum: number;
  /** From the left edge to the right one. */
  axis: string[];
}

/** "2026-03-05" as "5.3."; any other text as it came. */
function shortDate(date: string): string {
  const [, month, day] = /^\d{4}-(\d{2})-(\d{2})/.exec(date) ?? [];
  return month && day ? `${Number(day)}.${Number(month)}.` : date;
}

/** The line of the revenue: of one day by the hour, else as the service sent it. Null without any revenue. */
export function trendOf({ hourly, trend }: ReportsSummary, selection: Selection): Trend | null {
  if (isOneDay(selection) && hourly?.some((cents) => cents > 0))
    return { values: hourly, maximum: Math.max(...hourly), axis: ['00:00', '12:00', '24:00'] };
  const values = trend.map(({ revenueCents }) => revenueCents);
  const maximum = Math.max(0, ...values);
  const ends = trend.length > 1 ? [trend[0], trend.at(-1)] : trend;
  return maximum > 0 ? { values, maximum, axis: ends.map((entry) => shortDate(entry?.date ?? '')) } : null;
}

const COLOURS = ['#f97316', '#3b82f6', '#22c55e'];
const GREY = '#64748b';

export interface PaymentShare {
  name: string;
  amountCents: number;
  count: number;
  colour: string;
  /** Of all payments; below 0 where more money went back than came in. */
  fraction: number;
}

export interface PaymentSplit {
  totalCents: number;
  /** Three of their own, and all others together, as parts of what came in. */
  segments: (PaymentShare & { start: number })[];
  /** Each payment type. */
  legend: PaymentShare[];
}

/** How the revenue was paid, the largest part first; null when nothing was. */
export function paymentSplitOf({ paymentTypes }: ReportsSummary, otherName: string): PaymentSplit | null {
  const totalCents = paymentTypes.reduce((sum, { amountCents }) => sum + amountCents, 0);
  if (totalCents <= 0) return null;
  const legend = paymentTypes
    .toSorted((one, other) => other.amountCents - one.amountCents)
    .map((type, at) => ({ ...type, colour: COLOURS[at] ?? GREY, fraction: type.amountCents / totalCents }));
  const others = legend.slice(COLOURS.length);
  const sumOf = (field: 'amountCents' | 'count') => others.reduce((sum, type) => sum + type[field], 0);
  const shares: Omit<PaymentShare, 'fraction'>[] = legend.slice(0, COLOURS.length);
  if (others.length)
    shares.push({ name: otherName, amountCents: sumOf('amountCents'), count: sumOf('count'), colour: GREY });
  const takenCents = shares.reduce((sum, { amountCents }) => sum + Math.max(0, amountCents), 0);
  let end = 0;
  const segments = shares.map((share) => {
    const start = end;
    const fraction = Math.max(0, share.amountCents) / takenCents;
    end += fraction;
    return { ...share, fraction, start };
  });
  return { totalCents, segments, legend };
}

/** How wide a product's bar is, in percent: the smallest can still be seen. */
export const barWidth = (revenueCents: number, largestCents: number): number =>
  largestCents > 0 ? Math.max((revenueCents / largestCents) * 100, 2) : 0;

const PRODUCT_COLOURS = ['#f97316', '#3b82f6', '#22c55e', '#8b5cf6', '#ec4899', '#eab308'];

/** Always the same for a name. */
export function productColour(name: string): string {
  let hash = 0;
  for (let at = 0; at < name.length; at += 1) hash = (Math.imul(hash, 31) + name.charCodeAt(at)) | 0;
  return PRODUCT_COLOURS[Math.abs(hash) % PRODUCT_COLOURS.length] as string;
}
