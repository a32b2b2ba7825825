/*
 * Carries out two actions of the day close screen: the interim report and the opening of the
 * register. Both take the visit, the store behind the screen, write their outcome into it and tell
 * the user through toasts and alerts. Failures of the service and of the printer are handled
 * apart, so a printer problem neither hides the figures nor undoes an opening.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { tellPrintFailure } from '../../printing/printerTrouble.ts';
import { drainQueue } from '../../service/queue/offlineSync.ts';
import { readDayClosedOpenError } from '../../session/dayCloseGate.ts';
import { dayClosedReopenMessage } from '../../session/reopenMessage.ts';
import { openRegisterWithOpeningCash, readOpeningCash } from '../openRegister.ts';
import { once } from '../runningWork.ts';
import { printOpeningReport, printReport, reportText } from './dayPrint.ts';
import type { DayData } from './report/figures.ts';
import { tellFailed } from './tellFailed.ts';
import type { DayCloseVisit } from './visit/dayCloseState.ts';
import { reloadShownVisit } from './visit/dayCloseVisit.ts';
import { fetchSummary } from './visit/daySummary.ts';

/** Prints how the day stands and says where, or shows it where there is no printer. */
export async function handleXReport(visit: DayCloseVisit): Promise<void> {
  const { t } = useLanguageStore.getState();
  // The queue is drained before the summary is fetched, so that what it delivers can still enter
  // the figures.
  await drainQueue();
  let summary: DayData;
  try {
    summary = await fetchSummary();
  } catch (error) {
    return tellFailed(error);
  }
  // Shown before printing starts, so the screen has the new figures even if the printer fails.
  visit.getState().showSummary(summary);
  try {
    const printer = await printReport({ type: 'X', data: summary });
    if (printer) showToast(t('x_report_printed', { printer: printer.name }));
    else visit.setState({ shownReport: reportText({ type: 'X', data: summary }) });
  } catch (error) {
    tellPrintFailure(error);
  }
}

/** Opens the register with the typed cash, and with it a new day. */
export async function handleOpenRegister(visit: DayCloseVisit): Promise<void> {
  const { t, language } = useLanguageStore.getState();
  const openingCashCents = readOpeningCash(visit.getState().openingInput);
  // Compared with null, because 0 is a valid opening amount.
  if (openingCashCents === null) return showAlert(t('error'), t('register_enter_opening'));
  await once('opening', async () => {
    try {
      await openRegisterWithOpeningCash(openingCashCents);
    } catch (error) {
      // Another register may have been faster.
      void reloadShownVisit();
      // A refusal because the day is closed gets its own message with the time of reopening; other
      // errors get the general one.
      const refusal = readDayClosedOpenError(error);
      if (!refusal) return tellFailed(error, 'register_open_failed');
      return showAlert(t('day_closed_title'), dayClosedReopenMessage(t, refusal.reopenAllowedAt, language));
    }
    // The register is open, whatever the printer does.
    void printOpeningReport(openingCashCents).catch(() => {});
    // The typed amount and the count belong to the time before the opening, so both are cleared
    // before the visit reloads.
    visit.getState().setOpeningInput('');
    visit.getState().forgetCount();
    await reloadShownVisit();
    showToast(t('register_opened'));
  });
}
