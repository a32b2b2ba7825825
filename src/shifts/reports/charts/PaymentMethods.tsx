/*
 * Shows how the revenue divides among the payment types, as a ring with the total and as a list.
 * paymentSplitOf does the arithmetic and returns two views of it: segments for the ring, where the
 * types after the third are merged into one part, and legend for the list, where each keeps its
 * own row. A share in the list can be negative, but a segment cannot, so the ring has no dash of
 * negative length.
 */
import { Wallet } from 'lucide-react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { paidWithName } from '../../../shop/paymentType.ts';
import { Card } from '../../../ui/Card.tsx';
import { formatCHF, formatCount, formatPercent } from '../figureTexts.ts';
import { type PaymentSplit, paymentSplitOf } from '../reportFigures.ts';
import type { ReportsSummary } from '../reportsSummary.ts';
import style from './Charts.module.css';

const RADIUS = 56;
/**
 * Dashes are measured along the circle, so a fraction times this length, about 351.86, is the arc
 * it covers.
 */
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;
/**
 * The stroke lies half on each side of the radius, so the ring reaches 56 + 9 = 65 from its centre
 * and fits the view box of 150.
 */
const ring = { cx: 75, cy: 75, r: RADIUS, fill: 'none', strokeWidth: 18 };

/** How the revenue was paid; nothing when none was. */
export function PaymentMethods({ summary }: { summary: ReportsSummary }) {
  const t = useLanguageStore((state) => state.t);
  const split = paymentSplitOf(summary, t('reports_chart_payment_other'));
  if (!split) return null;
  return (
    <Card title={t('reports_chart_payment_methods')} icon={Wallet}>
      <div className={style.split}>
        <div className={style.ring}>
          <Ring segments={split.segments} />
          <p>
            <small>{t('reports_chart_total')}</small>
            <b>{formatCHF(split.totalCents)}</b>
          </p>
        </div>
        <ul>
          {split.legend.map(({ name, count, amountCents, colour, fraction }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and are only shown
            <li key={at}>
              <i style={{ background: colour }} />
              <span>{paidWithName(name, t)}</span>
              <b>{formatPercent(fraction * 100)}</b>
              <small>{`${formatCount(count)}× · ${formatCHF(amountCents)}`}</small>
            </li>
          ))}
        </ul>
      </div>
    </Card>
  );
}

/** Each segment is one dash of a whole ring. It begins at the top and runs clockwise. */
function Ring({ segments }: Pick<PaymentSplit, 'segments'>) {
  // A circle's stroke starts at three o'clock, hence the turn by -90 degrees. The gap after each
  // dash is as long as the whole ring, so the dash appears once, and the negative offset pushes it
  // forward to its start. A fraction of 0.25 that starts at 0.5 becomes a dash of 87.96 moved on
  // by 175.93.
  return (
    <svg viewBox="0 0 150 150" aria-hidden>
      <g transform="rotate(-90 75 75)">
        <circle {...ring} stroke="var(--color-surface-sunken)" />
        {segments.map(({ colour, fraction, start }, at) => (
          <circle
            // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and are only shown
            key={at}
            {...ring}
            stroke={colour}
            strokeDasharray={`${(fraction * CIRCUMFERENCE).toFixed(2)} ${CIRCUMFERENCE.toFixed(2)}`}
            strokeDashoffset={(-start * CIRCUMFERENCE).toFixed(2)}
          />
        ))}
      </g>
    </svg>
  );
}
