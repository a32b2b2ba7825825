/*
 * Draws the revenue of each hour as an SVG bar scaled to the busiest hour. The position in the
 * array is the hour of the day, so an hour without money leaves a gap and the later bars stay in
 * place.
 */
import { ChartColumn } from 'lucide-react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Card } from '../../../ui/Card.tsx';
import { NoFigures } from '../NoFigures.tsx';
import style from './Charts.module.css';

const HEIGHT = 130;
const HIGHEST = 122;

/** When money comes in: a bar for each hour that has any, the busiest one in full colour. */
export function HourlyRevenue({ hours }: { hours: number[] }) {
  const t = useLanguageStore((state) => state.t);
  // An empty array gives -Infinity, which fails the test below and so ends at NoFigures too.
  const largest = Math.max(...hours);
  return (
    <Card title={t('reports_chart_hourly')} icon={ChartColumn}>
      {largest > 0 ? (
        <div className={style.hours}>
          <svg viewBox={`0 0 600 ${HEIGHT}`} preserveAspectRatio="none" fill="var(--color-primary)" aria-hidden>
            {hours.map((cents, hour) => {
              // The busiest hour gets 122 of the 130 units, which leaves 8 free above it. With a
              // largest of 20000 cents, 5000 gives 30.5; very small sums are lifted to 2 so they
              // can still be seen.
              const height = Math.max((cents / largest) * HIGHEST, 2);
              // 24 slots of 25 units fill the width of 600, and a bar of 20 has 2.5 free on either
              // side: hour 23 runs from 577.5 to 597.5.
              const x = 25 * hour + 2.5;
              return (
                cents > 0 && (
                  <rect
                    key={x}
                    x={x}
                    y={HEIGHT - height}
                    width="20"
                    height={height}
                    rx="3"
                    className={cents === largest ? style.peak : undefined}
                  />
                )
              );
            })}
          </svg>
          <div className={style.axis}>
            {['00', '06', '12', '18', '24'].map((hour) => (
              <span key={hour}>{hour}</span>
            ))}
          </div>
        </div>
      ) : (
        <NoFigures />
      )}
    </Card>
  );
}
