import { TriangleAlert } from 'lucide-react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { serviceNow } from '../service/serviceClock.ts';
import { Button } from '../ui/Button.tsx';
import style from './ShiftStaleBanner.module.css';
import { useShiftStore } from './shiftStore.ts';

interface Props {
  onGoToDayClose?: () => void;
}

/** Warns while the open shift was started on an earlier day: that day still waits for its close. */
export function ShiftStaleBanner({ onGoToDayClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const shift = useShiftStore(({ currentShift }) => currentShift);
  if (!shift || new Date(shift.startedAt ?? '').toDateString() === new Date(serviceNow()).toDateString()) return null;
  return (
    <div className={style.stale} role="status">
      <TriangleAlert />
      <span>{t('shift_stale_warning')}</span>
      {onGoToDayClose && <Button onPress={onGoToDayClose}>{t('shift_stale_cta')}</Button>}
    </div>
  );
}
