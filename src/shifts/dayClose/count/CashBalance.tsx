/*
 * Sets the counted cash beside the expected cash and their difference, the last two just for a
 * user who may see revenue. The count mode decides the form: with one, the counted sum is a button
 * that leads back into the count; without one, placeholders stand in. The sign and tone helpers
 * also serve the recycler's figures.
 */
import clsx from 'clsx';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { formatChf, knownChf } from '../../../money.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { canSeeRevenue } from '../../../session/signedInUser.ts';
import { useDayClose } from '../useDayClose.ts';
import { countedCentsOf } from '../visit/cashCount.ts';
import { differenceCentsOf, expectedCentsOf } from '../visit/dayCloseVisit.ts';
import style from './CashBalance.module.css';
import { MODE_TEXTS } from './CountModes.tsx';

/** What was counted, beside what should be there. */
export function CashBalance() {
  const t = useLanguageStore((state) => state.t);
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  const { countMode, reopenAppliedModal } = useDayClose((state) => state);
  const countedCents = useDayClose(countedCentsOf);
  const expectedCents = useDayClose(expectedCentsOf);
  return (
    <div className={style.balance}>
      {countMode ? (
        <button type="button" className={style.actual} onClick={reopenAppliedModal}>
          <span>
            {t('close_cash_actual')}
            <small>{t(MODE_TEXTS[countMode])}</small>
          </span>
          <b>{formatChf(countedCents)}</b>
          <em>{t('dayclose_summary_change')}</em>
        </button>
      ) : (
        <div className={style.actual}>
          <span>{t('close_cash_actual')}</span>
          <b className={style.none}>{t('dayclose_not_counted_value')}</b>
        </div>
      )}
      {seesRevenue && (
        <>
          <div>
            <span>{t('close_cash_expected')}</span>
            <b>{knownChf(expectedCents)}</b>
          </div>
          <div className={style.difference}>
            <span>{t('close_difference')}</span>
            {countMode ? <Difference /> : <b className={style.none}>{t('dayclose_no_difference_value')}</b>}
          </div>
        </>
      )}
    </div>
  );
}

/**
 * Zero gets a plus as well. A negative sum gets no sign here and relies on formatChf for its
 * minus.
 */
export const signedAmount = (cents: number): string => (cents >= 0 ? '+' : '') + formatChf(cents);

/** A missing amount in red, too much in amber, and green when all is there. */
export const differenceTone = (cents: number): string | undefined =>
  cents === 0 ? style.even : cents > 0 ? style.more : style.less;

/**
 * A component of its own, so the difference is derived just while a count mode is set: 31500
 * counted against 32000 expected gives -500.
 */
function Difference() {
  const cents = useDayClose(differenceCentsOf);
  // Null can occur although something was counted, for example when the counted day was closed and
  // another has begun since.
  if (cents === null) return <b className={style.none}>—</b>;
  return <b className={clsx(style.cents, differenceTone(cents))}>{signedAmount(cents)}</b>;
}
