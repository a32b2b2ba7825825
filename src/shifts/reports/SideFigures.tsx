import { Calendar, type LucideIcon, UserCheck, UserPlus, Users } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { formatCount } from './figureTexts.ts';
import type { ReportsSummary } from './reportsSummary.ts';
import style from './SideFigures.module.css';
import { useReports } from './useReports.ts';

/** How many people came: today, and of those whom the shop knows in the whole period. */
export function SideFigures({ customers }: { customers: ReportsSummary['customerStats'] }) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const reservations = useReports((state) => state.reservationsToday);
  const guests = useReports((state) => state.guestsToday);
  const figures: [label: string, icon: LucideIcon, count: number | null | undefined][] = [
    ['orders_stats_reservations_today', Calendar, isFood ? reservations : null],
    [isFood ? 'orders_stats_guests_today' : 'report_customers_today', Users, guests],
    ['reports_new_customers', UserPlus, customers?.newCustomers],
    ['reports_returning_customers', UserCheck, customers?.returningCustomers],
  ];
  const known = figures.filter(([, , count]) => count != null);
  if (!known.length) return null;
  return (
    <div className={style.side}>
      {known.map(([label, Icon, count]) => (
        <p key={label}>
          <Icon />
          <span>{t(label)}</span>
          <b>{formatCount(count ?? 0)}</b>
        </p>
      ))}
    </div>
  );
}
