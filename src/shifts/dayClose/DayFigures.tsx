import clsx from 'clsx';
import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, knownChf } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { canSeeRevenue } from '../../session/signedInUser.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import { Notice } from '../../ui/Notice.tsx';
import style from './DayFigures.module.css';
import {
  cardBrandSection,
  fulfillmentSection,
  paymentRows,
  STAFF_DETAILS,
  type StaffRow,
  staffSection,
  taxRows,
} from './report/daySections.ts';
import { centsOf, type DayData, sumOf } from './report/figures.ts';
import { useDayClose } from './useDayClose.ts';
import { expectedCentsOf } from './visit/dayCloseVisit.ts';
import { closedResultOf, figuresOf } from './zClose/sealedDay.ts';

/** What the service has booked of the day that runs; after the day close, of the one that was closed. */
export function DayFigures() {
  const t = useLanguageStore((state) => state.t);
  const running = useDayClose(({ daySummary }) => daySummary);
  const closed = useDayClose(closedResultOf);
  const isClosed = useRegisterStatusStore(isDayCloseLock);
  const summary = isClosed ? closed && figuresOf(closed) : running;
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  return (
    <div className={style.figures}>
      {!running && <Notice text={t('menu_manager_load_error')} />}
      <Totals summary={summary} seesRevenue={seesRevenue} isClosed={isClosed} />
      {seesRevenue && summary && (
        <div className={style.columns}>
          <PaymentFigures summary={summary} />
          <StaffFigures summary={summary} />
          <CardFigures summary={summary} />
          <FulfillmentFigures summary={summary} />
          <TaxFigures summary={summary} />
        </div>
      )}
    </div>
  );
}

interface TotalsProps {
  summary: DayData | null;
  seesRevenue: boolean;
  isClosed: boolean;
}

function Totals({ summary, seesRevenue, isClosed }: TotalsProps) {
  const t = useLanguageStore((state) => state.t);
  const expectedCents = useDayClose(expectedCentsOf);
  const invoiceCents = centsOf(summary?.invoicePendingCents);
  const orders = (
    <div className={style.orders}>
      <span>{t('close_orders')}</span>
      <b>{summary ? centsOf(summary.orderCount) : '—'}</b>
    </div>
  );
  if (!seesRevenue)
    return (
      <section className={style.totals}>
        {orders}
        <div className={style.hidden}>
          <strong>{t('revenue_hidden_title')}</strong>
          <p>{t('revenue_hidden_staff')}</p>
        </div>
      </section>
    );
  return (
    <section className={clsx(style.totals, isClosed && style.closed)}>
      <div className={style.revenue}>
        <span>{t('close_revenue')}</span>
        <b>{knownChf(summary && centsOf(summary.totalRevenueCents))}</b>
        {invoiceCents > 0 && (
          <small>
            {t('zreport_invoice_pending')}: <span>{formatChf(invoiceCents)}</span>
          </small>
        )}
      </div>
      {orders}
      {!isClosed && (
        <div className={style.cash}>
          <span>{t('close_cash_expected')}</span>
          <b>{knownChf(expectedCents)}</b>
        </div>
      )}
    </section>
  );
}

interface SectionProps {
  summary: DayData;
}

interface Row {
  key: string | number;
  name: string;
  middle?: string;
  cents: number;
}

/** Named rows with a count and an amount, and perhaps their sum. */
function Figures({ title, rows, sum }: { title: string; rows: Row[]; sum?: Omit<Row, 'key'> | undefined }) {
  const line = ({ name, middle, cents }: Omit<Row, 'key'>) => (
    <>
      <td>{name}</td>
      <td className={style.middle}>{middle}</td>
      <td className={style.amount}>{formatChf(cents)}</td>
    </>
  );
  return (
    <Section title={title}>
      <table>
        <tbody>
          {rows.map((row) => (
            <tr key={row.key}>{line(row)}</tr>
          ))}
          {sum && <tr className={style.sum}>{line(sum)}</tr>}
        </tbody>
      </table>
    </Section>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={style.section}>
    <h2>{title}</h2>
    {children}
  </section>
);

function PaymentFigures({ summary }: SectionProps) {
  const t = useLanguageStore((state) => state.t);
  const rows = paymentRows(summary);
  return (
    rows && (
      <Figures
        title={t('close_breakdown')}
        rows={rows.map(({ name, count, totalCents }, key) => ({
          key,
          name: paidWithName(name, t),
          middle: `${count}x`,
          cents: totalCents,
        }))}
      />
    )
  );
}

function StaffFigures({ summary }: SectionProps) {
  const t = useLanguageStore((state) => state.t);
  const staff = staffSection(summary, t('zr_staff_unknown'));
  return (
    staff && (
      <Section title={t('close_staff_title')}>
        {staff.rows.map((row, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two people may have the same name, and nobody else is told apart
          <Person key={at} row={row} detailed={staff.detailed} />
        ))}
        <div className={style.person}>
          <strong>{t('zr_total')}</strong>
          <strong>{formatChf(staff.totalCents)}</strong>
        </div>
      </Section>
    )
  );
}

function Person({ row, detailed }: { row: StaffRow; detailed: boolean }) {
  const t = useLanguageStore((state) => state.t);
  const details = STAFF_DETAILS.filter(([field]) => detailed && row[field] > 0);
  return (
    <div className={style.person}>
      <strong>{row.name}</strong>
      <strong>{formatChf(row.totalCents)}</strong>
      {details.length > 0 && (
        <dl>
          {details.map(([field, key]) => (
            <div key={field}>
              <dt>{t(key)}</dt>
              <dd>{formatChf(row[field])}</dd>
            </div>
          ))}
        </dl>
      )}
    </div>
  );
}

function CardFigures({ summary }: SectionProps) {
  const t = useLanguageStore((state) => state.t);
  const cards = cardBrandSection(summary, t('zr_card_other'));
  return (
    cards && (
      <Figures
        title={t('close_cards_title')}
        rows={cards.rows.map(({ label, count, totalCents }, key) => ({
          key,
          name: label,
          middle: `${count}x`,
          cents: totalCents,
        }))}
        sum={{ name: t('zr_total'), middle: `${cards.count}x`, cents: cards.totalCents }}
      />
    )
  );
}

function FulfillmentFigures({ summary }: SectionProps) {
  const t = useLanguageStore((state) => state.t);
  const kinds = fulfillmentSection(summary);
  return (
    kinds && (
      <Figures
        title={t('close_fulfillment_title')}
        rows={kinds.rows.map(({ labelKey, count, totalCents }, key) => ({
          key,
          name: t(labelKey),
          middle: `${count}x`,
          cents: totalCents,
        }))}
        sum={{ name: t('zr_total'), middle: `${kinds.count}x`, cents: kinds.totalCents }}
      />
    )
  );
}

function TaxFigures({ summary }: SectionProps) {
  const t = useLanguageStore((state) => state.t);
  const taxes = taxRows(summary);
  return (
    taxes && (
      <Figures
        title={t('close_tax_breakdown')}
        rows={taxes.map(({ ratePercent, netCents, taxCents }, key) => ({
          key,
          name: `${t('tax')} ${textOf(ratePercent)}%`,
          middle: `${t('report_net')} ${formatChf(netCents)}`,
          cents: taxCents,
        }))}
        sum={{ name: t('close_tax_total'), cents: sumOf(taxes, 'taxCents') }}
      />
    )
  );
}
