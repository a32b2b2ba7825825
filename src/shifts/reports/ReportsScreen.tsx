import clsx from 'clsx';
import { ChartColumn, Printer, ReceiptText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { canSeeRevenue, isOwner } from '../../session/signedInUser.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { HeadTools } from '../HeadTools.tsx';
import { HourlyRevenue } from './charts/HourlyRevenue.tsx';
import { PaymentMethods } from './charts/PaymentMethods.tsx';
import { RevenueTrend } from './charts/RevenueTrend.tsx';
import { formatCHF, formatCount } from './figureTexts.ts';
import { KeyFigureCards } from './KeyFigureCards.tsx';
import { ReportFilters } from './ReportFilters.tsx';
import style from './ReportsScreen.module.css';
import { closeMonthOf } from './reportPeriods.ts';
import type { ReportsSummary } from './reportsSummary.ts';
import { createReportsVisit } from './reportsVisit.ts';
import { SideFigures } from './SideFigures.tsx';
import { TopEmployees } from './TopEmployees.tsx';
import { TopProducts } from './TopProducts.tsx';
import { ReportsContext, useReports } from './useReports.ts';

/** The figures of the business, for whoever may see its revenue. */
export function ReportsScreen() {
  const t = useLanguageStore((state) => state.t);
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  const [{ visit, begin }] = useState(createReportsVisit);
  useEffect(begin, [begin]);
  if (!seesRevenue)
    return <EmptyState icon={ChartColumn} title={t('revenue_hidden_title')} hint={t('revenue_hidden_staff')} />;
  return (
    <ReportsContext value={visit}>
      <HeadTools>
        <ExportButton />
      </HeadTools>
      <section className={style.reports} aria-label={t('reports_title')}>
        <ReportFilters />
        <Figures />
      </section>
    </ReportsContext>
  );
}

/** Prints the close of the month that is selected; staff with the right to the reports do not see it. */
function ExportButton() {
  const t = useLanguageStore((state) => state.t);
  const isOwners = useAuthStore(({ user }) => isOwner(user));
  const hasMonth = useReports((state) => closeMonthOf(state) !== null);
  const exporting = useReports((state) => state.exporting);
  const print = useReports((state) => state.handlePrintMonthlyClose);
  if (!isOwners) return null;
  return (
    <>
      {!hasMonth && <Hint text={t('reports_export_needs_month')} />}
      <Button icon={Printer} busy={exporting} disabled={!hasMonth} onPress={print}>
        {t('reports_export')}
      </Button>
    </>
  );
}

/** Earlier figures stay, paler, until newer ones take their place. */
function Figures() {
  const t = useLanguageStore((state) => state.t);
  const loading = useReports((state) => state.loading);
  const failed = useReports((state) => state.failed);
  const summary = useReports((state) => state.summary);
  const selection = useReports((state) => state.summaryOf);
  if (!summary && failed)
    return <EmptyState icon={ChartColumn} title={t('load_error')} hint={t('menu_manager_load_error')} />;
  if (!summary)
    return (
      <div className={style.answer}>
        <div className={style.wait}>
          <Spinner large label={t('loading')} />
        </div>
      </div>
    );
  return (
    <div className={style.answer}>
      {loading && (
        <div className={clsx(style.wait, style.updating)} role="status">
          {t('report_updating')}
        </div>
      )}
      <div className={clsx(style.figures, loading && style.outdated)}>
        <KeyFigureCards summary={summary} selection={selection} />
        <div className={style.charts}>
          <RevenueTrend summary={summary} selection={selection} />
          <PaymentMethods summary={summary} />
        </div>
        {summary.hourly && <HourlyRevenue hours={summary.hourly} />}
        <div className={style.tops}>
          <TopProducts products={summary.topProducts} />
          <TopEmployees employees={summary.employeeReport} />
        </div>
        <SideFigures customers={summary.customerStats} />
        <SplitReport splits={summary.splitReport} />
      </div>
    </div>
  );
}

function SplitReport({ splits }: { splits: ReportsSummary['splitReport'] }) {
  const t = useLanguageStore((state) => state.t);
  const rows = {
    report_split_count: formatCount(splits.count),
    report_split_revenue: formatCHF(splits.revenueCents),
    report_split_paid: formatCHF(splits.paidCents),
    report_split_open: formatCHF(splits.openCents),
  };
  return (
    <Card title={t('report_table_split')} icon={ReceiptText}>
      <dl className={style.splits}>
        {Object.entries(rows).map(([key, value]) => (
          <div key={key}>
            <dt>{t(key)}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}
