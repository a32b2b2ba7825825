import { useLanguageStore } from '../../i18n/languageStore.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useProductName } from '../../shop/products/useProductName.ts';
import { Money } from '../../ui/Money.tsx';
import style from './DayFigures.module.css';
import { CURVE, type DayStats, revenueChange, revenueCurve, type TopProduct } from './dayStats.ts';

interface Props {
  stats: DayStats | null;
  topProducts: readonly TopProduct[];
  openCount: number;
  /** Shows the open orders in the list. */
  onOpenOrders: () => void;
}

/** How the day goes: revenue, for those who may see it, what is open, and what sells. */
export function DayFigures({ stats, topProducts, openCount, onOpenOrders }: Props) {
  const t = useLanguageStore((state) => state.t);
  const nameOf = useProductName();
  return (
    <aside className={style.figures}>
      {stats?.revenueTodayCents !== undefined && <Revenue stats={stats} cents={stats.revenueTodayCents} />}
      <section>
        <button type="button" className={style.figure} onClick={onOpenOrders}>
          <span>{t('orders_stats_open')}</span>
          <b>{openCount}</b>
        </button>
        <p className={style.figure}>
          <span>{t('orders_stats_reservations_today')}</span>
          <b>{stats?.reservationsToday ?? '—'}</b>
        </p>
        <p className={style.figure}>
          <span>{t('orders_stats_guests_today')}</span>
          <b>{stats?.guestsToday ?? '—'}</b>
        </p>
      </section>
      {topProducts.length > 0 && (
        <section>
          <h2>{t('orders_stats_top_products')}</h2>
          {topProducts.map(({ key, productName, quantity }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: products may repeat, and are only shown
            <p key={at} className={style.product}>
              <span>{nameOf(key, productName)}</span>
              <b>{quantity}</b>
            </p>
          ))}
        </section>
      )}
    </aside>
  );
}

function Revenue({ stats, cents }: { stats: DayStats; cents: number }) {
  const t = useLanguageStore((state) => state.t);
  const change = revenueChange(stats);
  const curve = revenueCurve(stats.hourlyRevenue, new Date(serviceNow()).getHours());
  return (
    <section>
      <h2>{t('orders_stats_revenue_today')}</h2>
      <p className={style.revenue}>
        <Money cents={cents} />
      </p>
      {change && (
        <p className={change.isLess ? style.less : style.more}>{`${change.text} ${t('orders_stats_vs_yesterday')}`}</p>
      )}
      {curve && (
        <>
          <svg viewBox={`0 0 ${CURVE.width} ${CURVE.height}`} preserveAspectRatio="none" aria-hidden="true">
            <polyline points={curve} vectorEffect="non-scaling-stroke" />
          </svg>
          <p className={style.hours}>
            <span>00:00</span>
            <span>12:00</span>
            <span>24:00</span>
          </p>
        </>
      )}
    </section>
  );
}
