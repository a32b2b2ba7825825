/*
 * Plots the revenue of the selection as a line over a tinted area. trendOf picks the values and
 * returns null when there is no revenue, so Plot gets a maximum above 0. trendPoints turns the
 * values into coordinates, which Plot uses twice: closed along the baseline for the area, and open
 * for the line.
 */
import { TrendingUp } from 'lucide-react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Card } from '../../../ui/Card.tsx';
import { formatCHF } from '../figureTexts.ts';
import { NoFigures } from '../NoFigures.tsx';
import { type Trend, trendOf } from '../reportFigures.ts';
import type { Selection } from '../reportPeriods.ts';
import type { ReportsSummary } from '../reportsSummary.ts';
import style from './Charts.module.css';

/** The canvas is stretched to the card; the line keeps 8 from its edges. */
const WIDTH = 600;
const HEIGHT = 170;
const EDGE = 8;
const BASELINE = HEIGHT - EDGE;

/** The points of the line, as SVG writes them. */
export const trendPoints = ({ values, maximum }: Pick<Trend, 'values' | 'maximum'>): string[] =>
  values.map((value, at) => {
    // The points spread evenly over 584 units: of three values, the middle one lies at 8 + 292 =
    // 300. A single value would lead to a division by zero, so it is put at the left edge.
    const x = EDGE + (values.length > 1 ? (at * (WIDTH - 2 * EDGE)) / (values.length - 1) : 0);
    // SVG counts y downwards, so the height is taken off the baseline: the maximum lies at 8, half
    // of it at 85 and zero at 162. A maximum of 0 would give NaN here.
    const y = BASELINE - (value / maximum) * (BASELINE - EDGE);
    return `${x.toFixed(1)},${y.toFixed(1)}`;
  });

export function RevenueTrend({ summary, selection }: { summary: ReportsSummary; selection: Selection }) {
  const t = useLanguageStore((state) => state.t);
  const trend = trendOf(summary, selection);
  return (
    <Card title={t('reports_chart_revenue_trend')} icon={TrendingUp}>
      {trend ? <Plot trend={trend} /> : <NoFigures />}
    </Card>
  );
}

function Plot({ trend }: { trend: Trend }) {
  const points = trendPoints(trend);
  // The two bottom corners close the shape along the baseline. With a single value it becomes a
  // triangle that falls to the right.
  const area = [`${EDGE},${BASELINE}`, ...points, `${WIDTH - EDGE},${BASELINE}`].join(' ');
  // A line of one point would draw nothing.
  const line = (points.length > 1 ? points : [...points, ...points]).join(' ');
  return (
    <div className={style.plot}>
      <div className={style.scale}>
        <span>{formatCHF(trend.maximum)}</span>
        <span>{formatCHF(0)}</span>
      </div>
      <svg viewBox={`0 0 ${WIDTH} ${HEIGHT}`} preserveAspectRatio="none" aria-hidden>
        <polygon points={area} fill="rgba(249, 115, 22, 0.12)" />
        <polyline
          points={line}
          fill="none"
          stroke="var(--color-primary)"
          strokeWidth="3"
          strokeLinejoin="round"
          strokeLinecap="round"
          vectorEffect="non-scaling-stroke"
        />
      </svg>
      <div className={style.axis}>
        {trend.axis.map((label, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: labels may repeat, and are only shown
          <span key={at}>{label}</span>
        ))}
      </div>
    </div>
  );
}
