import { fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';

/** The day's figures as the service sends them. Revenue is there only for those who may see it. */
export interface DayStats {
  revenueTodayCents?: number | undefined;
  revenueYesterdaySameTimeCents?: number | undefined;
  /** For each hour of the day, from midnight on. */
  hourlyRevenue: number[];
  reservationsToday?: number | undefined;
  guestsToday?: number | undefined;
}

export interface TopProduct {
  key: string;
  productName: string;
  quantity: number;
}

const numberOf = (value: unknown): number | undefined => (Number.isFinite(value) ? (value as number) : undefined);

export function readDayStats(answer: unknown): DayStats {
  const { hourlyRevenue, ...figures } = fieldsOf(answer);
  return {
    revenueTodayCents: numberOf(figures.revenueTodayCents),
    revenueYesterdaySameTimeCents: numberOf(figures.revenueYesterdaySameTimeCents),
    hourlyRevenue: Array.isArray(hourlyRevenue) ? hourlyRevenue.map((cents) => numberOf(cents) ?? 0) : [],
    reservationsToday: numberOf(figures.reservationsToday),
    guestsToday: numberOf(figures.guestsToday),
  };
}

const SHOWN_PRODUCTS = 6;

export const readTopProducts = (answer: unknown): TopProduct[] =>
  recordsOf(fieldsOf(answer).topProducts)
    .slice(0, SHOWN_PRODUCTS)
    .map(({ key, productName, quantity }) => ({
      key: filledText(key) ?? textOf(productName),
      productName: textOf(productName),
      quantity: numberOf(quantity) ?? 0,
    }));

/** "+8.4% ": today against yesterday at the same time; null without anything to compare with. */
export function revenueChange({ revenueTodayCents: today, revenueYesterdaySameTimeCents: yesterday }: DayStats) {
  if (today === undefined || yesterday === undefined || yesterday <= 0) return null;
  const percent = ((today - yesterday) / yesterday) * 100;
  return { text: `${percent >= 0 ? '+' : ''}${percent.toFixed(1)}%`, isLess: percent < 0 };
}

export const CURVE = { width: 240, height: 60 };

/** The points of a line that shows how the revenue has grown up to this hour; empty without any. */
export function revenueCurve(hourlyRevenue: readonly number[], hour: number): string {
  let sum = 0;
  const totals = Array.from({ length: hour + 1 }, (_, index) => {
    sum += hourlyRevenue[index] ?? 0;
    return sum;
  });
  if (!hourlyRevenue.length || sum <= 0) return '';
  const { width, height } = CURVE;
  const x = (index: number) => (hour ? (index * width) / hour : 0);
  // Refunds make it fall again.
  const [lowest, highest] = [Math.min(0, ...totals), Math.max(...totals)];
  const y = (total: number) => height - 3 - ((height - 6) * (total - lowest)) / (highest - lowest);
  return totals.map((total, index) => `${x(index).toFixed(1)},${y(total).toFixed(1)}`).join(' ');
}
