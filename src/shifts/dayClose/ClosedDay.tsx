import clsx from 'clsx';
import { CircleCheck } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, knownChf } from '../../money.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { canSeeRevenue } from '../../session/signedInUser.ts';
import style from './ClosedDay.module.css';
import { differenceTone } from './count/CashBalance.tsx';
import { ReopenSection } from './ReopenSection.tsx';
import { expectedCashOf } from './report/daySections.ts';
import { useDayClose } from './useDayClose.ts';
import { closedResultOf, dayNameOf, figuresOf } from './zClose/sealedDay.ts';
import type { SealedDay } from './zClose/zCloseRecord.ts';

/** In place of the steps after the day close: how the day ended. */
export function ClosedDay() {
  const t = useLanguageStore((state) => state.t);
  const day = useDayClose(closedResultOf);
  return (
    <aside className={style.closed}>
      <header>
        <CircleCheck />
        <div>
          <h2>{t('register_closed')}</h2>
          {day && (
            <p>
              {t('zr_closed_day')} {dayNameOf(day)}
            </p>
          )}
        </div>
      </header>
      {day && <CashResult day={day} />}
      <ReopenSection />
    </aside>
  );
}

function CashResult({ day }: { day: SealedDay }) {
  const t = useLanguageStore((state) => state.t);
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  const expectedCents = expectedCashOf(figuresOf(day));
  const countedCents = day.body.cashCounted ? (day.body.actualCashCents ?? 0) : null;
  const differenceCents = countedCents === null || expectedCents === null ? null : countedCents - expectedCents;
  return (
    <dl className={style.cash}>
      {seesRevenue && (
        <div className={style.difference}>
          <dt>{t('close_difference')}</dt>
          {differenceCents === null ? (
            <dd className={style.none}>{t('dayclose_no_difference_value')}</dd>
          ) : (
            <dd className={clsx(style.cents, differenceTone(differenceCents))}>{formatChf(differenceCents)}</dd>
          )}
        </div>
      )}
      <div>
        <dt>{t('close_cash_actual')}</dt>
        {countedCents === null ? (
          <dd className={style.none}>{t('dayclose_not_counted_value')}</dd>
        ) : (
          <dd>{formatChf(countedCents)}</dd>
        )}
      </div>
      {seesRevenue && (
        <div>
          <dt>{t('close_cash_expected')}</dt>
          <dd>{knownChf(expectedCents)}</dd>
        </div>
      )}
    </dl>
  );
}
