/*
 * Shows the name and start time that watchShownShift last reported. Without a staff name it falls
 * back to the signed-in user, then to a dash; without a start it says that no shift is open.
 */
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintTime } from '../../i18n/printLocale.ts';
import { useAuthStore } from '../../session/authStore.ts';
import style from './ShiftCard.module.css';
import { type ShownShift, watchShownShift } from './shownShift.ts';

/** Who works here, and since when. */
export function ShiftCard() {
  const t = useLanguageStore((state) => state.t);
  const userName = useAuthStore(({ user }) => user?.name);
  const [shift, setShift] = useState<ShownShift | null>(null);
  // The returned stop function serves as the effect's cleanup, so the polling ends when the card
  // goes, as it does when the sidebar is collapsed.
  useEffect(() => watchShownShift(setShift), []);
  return (
    <p className={style.shift}>
      <small>{t('sidebar_current_shift')}</small>
      <strong>{shift?.staffName || userName || '—'}</strong>
      <span>
        {shift?.startedAt
          ? `${t('sidebar_shift_start')}: ${formatPrintTime(new Date(shift.startedAt), 'de-CH')}`
          : t('sidebar_no_shift')}
      </span>
    </p>
  );
}
