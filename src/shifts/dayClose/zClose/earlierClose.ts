import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { showAlert } from '../../../platform/notices.ts';
import { once, useRunningWork } from '../../runningWork.ts';
import { untilClear } from '../../untilClear.ts';
import { settleSentClose } from './closeOutcome.ts';
import { dayNameOf, tellEarlierClose } from './sealedDay.ts';
import { sentClose, type ZCloseRecord } from './zCloseRecord.ts';

function tellNotSealed(sent: ZCloseRecord): void {
  const { t } = useLanguageStore.getState();
  // Closed before, it is closed now.
  const text = sent.wasDayClosed ? t('dayclose_failed') : t('dayclose_not_closed', { day: dayNameOf(sent) });
  showAlert(t('error'), text);
}

/**
 * Finds out what became of a close that nobody has answered, or that an earlier run of the register left unfinished, and
 * tells staff. One that still runs is left alone.
 */
export const settleEarlierClose = untilClear(async () => {
  if (useRunningWork.getState().closing) return false;
  const outcome = await settleSentClose();
  if (!outcome) return false;
  await once('closing', async () => {
    if (outcome.notSealed) tellNotSealed(outcome.notSealed);
    else await tellEarlierClose();
  });
  return !sentClose.current();
});
