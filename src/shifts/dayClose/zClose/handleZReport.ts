import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { ask } from '../../../platform/ask.ts';
import { showAlert } from '../../../platform/notices.ts';
import { useOfflineQueueStore } from '../../../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../../../service/queue/offlineSync.ts';
import { isOpeningWaiting } from '../../../service/queue/registerOpening.ts';
import { isBookingRequest } from '../../../service/queue/replayRules.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../../session/registerStatusStore.ts';
import { isCardPaymentActive } from '../../../terminals/terminalLock.ts';
import { settleEarlierSkim } from '../../cashSkim/openSkim.ts';
import { once } from '../../runningWork.ts';
import { countedCentsOf } from '../visit/cashCount.ts';
import type { DayCloseVisit } from '../visit/dayCloseState.ts';
import { expectedCentsOf, isCountCurrent } from '../visit/dayCloseVisit.ts';
import { loadSummaryForClose } from '../visit/daySummary.ts';
import { type CountState, zCloseGate } from '../zCloseRules.ts';
import { settleSentClose } from './closeOutcome.ts';
import { doZClose, tellUnclear } from './doZClose.ts';
import { tellEarlierClose } from './sealedDay.ts';

/** While nobody knows what to expect, a count of nothing has to be confirmed. */
const SOMETHING = 1;
const STATUS_TIMEOUT_MS = 3000;

/** The way from the tap on Z to the close. A second tap meanwhile does nothing. */
export const handleZReport = (visit: DayCloseVisit): Promise<void> =>
  once('closing', async () => {
    if (!(await isEarlierCloseSettled())) return;
    const { t } = useLanguageStore.getState();
    if (isCardPaymentActive())
      return showAlert(t('terminal_payment_running_title'), t('terminal_payment_running_message'));
    // Else they would be booked into the next day.
    await Promise.all([drainQueue(), settleEarlierSkim()]);
    // The service would take it for one more close of the day before.
    if (isOpeningWaiting()) return showAlert(t('error'), t('tuvo_call_err_network'));
    if (!(await mayLeaveUnsentSales())) return;
    const { refresh } = useRegisterStatusStore.getState();
    const [summary] = await Promise.all([loadSummaryForClose(), refresh(STATUS_TIMEOUT_MS).catch(() => {})]);
    if (summary) visit.getState().showSummary(summary);
    const { day } = visit.getState();
    const state = await askCountState(visit);
    if (state && (await isConfirmed(state))) await doZClose(visit, false, state, day);
  });

/**
 * A close that staff have not heard of comes first. Today's follows when the register has been opened since: else that one
 * was today's.
 */
async function isEarlierCloseSettled(): Promise<boolean> {
  if (!(await settleSentClose())) {
    tellUnclear();
    return false;
  }
  return !(await tellEarlierClose()) || isRegisterOpen();
}

const isRegisterOpen = (): Promise<boolean> =>
  useRegisterStatusStore
    .getState()
    .refresh(STATUS_TIMEOUT_MS)
    .then(
      (status) => !isDayCloseLock(status),
      () => false,
    );

/** Their cash lies in the counted drawer, but once the day is closed they are booked into the next one. */
async function mayLeaveUnsentSales(): Promise<boolean> {
  const { queue, failed } = useOfflineQueueStore.getState();
  const count = [...queue, ...failed].filter(isBookingRequest).length;
  if (count === 0) return true;
  const { t } = useLanguageStore.getState();
  return ask(t('offline_queue_title'), t('offline_queue_subtitle', { count }), [
    { label: t('cancel'), kind: 'cancel', answers: false },
    { label: t('dayclose_open_tickets_force'), kind: 'destructive', answers: true },
  ]);
}

/** Whether the close has a count; null when staff go back to count. */
async function askCountState(visit: DayCloseVisit): Promise<CountState | null> {
  const { t } = useLanguageStore.getState();
  const state = visit.getState();
  const mode = isCountCurrent(state) ? state.countMode : null;
  const withoutCount = { label: t('dayclose_no_count_button'), kind: 'remove', answers: 'not_counted' } as const;
  switch (zCloseGate(mode, countedCentsOf(state), expectedCentsOf(state) ?? SOMETHING)) {
    case 'choose':
      return ask<CountState | null>(t('dayclose_no_count_title'), t('dayclose_no_count_msg'), [
        { label: t('dayclose_count_now'), answers: null },
        withoutCount,
      ]);
    case 'confirm_zero':
      return ask<CountState | null>(t('dayclose_zero_count_title'), t('dayclose_zero_count_msg'), [
        withoutCount,
        { label: t('dayclose_zero_count_ok'), kind: 'remove', answers: 'counted' },
        { label: t('back'), kind: 'cancel', answers: null },
      ]);
    default:
      return 'counted';
  }
}

function isConfirmed(state: CountState): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  const isCounted = state === 'counted';
  const text = t(isCounted ? 'dayclose_z_confirm_msg' : 'dayclose_z_confirm_msg_no_count');
  const close = t(isCounted ? 'dayclose_z_confirm_button' : 'dayclose_no_count_button');
  return ask(t('dayclose_z_confirm_title'), text, [
    { label: t('cancel'), kind: 'cancel', answers: false },
    { label: close, kind: 'destructive', answers: true },
  ]);
}
