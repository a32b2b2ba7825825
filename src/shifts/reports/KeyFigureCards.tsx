import { ChartPie, type LucideIcon, ReceiptText, ShoppingBag, TrendingDown, TrendingUp, Wallet } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatCHF, formatCount } from './figureTexts.ts';
import style from './KeyFigureCards.module.css';
import { type Change, changeOf } from './reportFigures.ts';
import { comparisonText, type Selection } from './reportPeriods.ts';
import type { KeyFigures, ReportsSummary } from './reportsSummary.ts';

interface KpiCard {
  label: string;
  icon: LucideIcon;
  value: string;
  change: Change | null;
  /** What it is compared with. */
  comparedWith: string;
  extra?: string;
}

export function renderKpiCard({ label, icon: Icon, value, change, comparedWith, extra }: KpiCard) {
  return (
    <section key={label} className={style.card} aria-label={label}>
      <h2>
        {label}
        <Icon />
      </h2>
      <b>{value}</b>
      {change && (
        <p className={change.isRising ? style.rising : style.falling}>
          {change.isRising ? <TrendingUp /> : <TrendingDown />}
          <strong>{change.text}</strong> <span>{comparedWith}</span>
        </p>
      )}
      {extra && <small>{extra}</small>}
    </section>
  );
}

export function KeyFigureCards({ summary, selection }: { summary: ReportsSummary; selection: Selection }) {
  const t = useLanguageStore((state) => state.t);
  const { totals, comparison } = summary;
  const card = (figure: keyof KeyFigures, label: string, icon: LucideIcon, format: (value: number) => string) => ({
    label: t(label),
    icon,
    value: format(totals[figure]),
    change: changeOf(totals[figure], comparison?.[figure]),
    comparedWith: t(comparisonText(selection)),
  });
  const cards: KpiCard[] = [
    card('revenueCents', 'reports_kpi_revenue', Wallet, formatCHF),
    card('orderCount', 'reports_kpi_orders', ShoppingBag, formatCount),
    card('avgOrderCents', 'reports_kpi_avg', ReceiptText, formatCHF),
    {
      ...card('netCents', 'reports_kpi_net', ChartPie, formatCHF),
      extra: `${t('report_stat_tax')}: ${formatCHF(totals.taxCents)}`,
    },
  ];
  return <div className={style.cards}>{cards.map(renderKpiCard)}</div>;
}
