import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { useShiftStore } from '../../shifts/shiftStore.ts';

/** Begins a break, or ends the one that runs. */
export async function handleShortBreak(): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { activeBreak, currentShift, ensureStarted, startBreak, endBreak } = useShiftStore.getState();
  if (activeBreak) {
    if (!(await endBreak())) showToast(t('pause_end_failed'));
  } else if (!currentShift && !(await ensureStarted())) {
    showAlert(t('error'), t('shift_start_failed'));
  } else if (!(await startBreak())) {
    showToast(t('pause_start_failed'));
  }
}
