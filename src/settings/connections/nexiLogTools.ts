/*
 * Puts the stored Nexi log into one text with a heading, shares it or sends the log to a support
 * computer, and clears it. Each action ends in a notice or the share dialog and catches its own
 * failures, so callers need not handle a rejection.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { shareText } from '../../platform/shareText.ts';
import { clearNexiLog, getNexiEJournal, getNexiLog, sendNexiLogTcp } from '../../terminals/nexi/nexiLog.ts';

/* What register and terminal said to each other, handed over to support. */

const SHORT_LENGTH = 61440;
const SUPPORT_PORT = '9999';

/** The log with its heading; the short one holds its end alone, without the journal. Null while nothing was noted. */
export async function nexiLogText(short: boolean): Promise<string | null> {
  const log = await getNexiLog();
  // A log of blanks alone counts as empty too.
  if (!log.trim()) return null;
  const time = new Date(now()).toISOString();
  const head = `Velnora POS Nexi OPI Log — ${time} — ${log.length} Zeichen${short ? ' (Kurzexport)' : ''}\n`;
  // A log of 70000 characters is cut to its last 61440, while the heading keeps saying 70000. A
  // shorter one goes out whole, without the note about a cut.
  if (short)
    return log.length > SHORT_LENGTH
      ? `${head}[… gekürzt, nur die letzten 60 KB …]\n${log.slice(-SHORT_LENGTH)}`
      : head + log;
  const journal = await getNexiEJournal();
  return head + log + (journal.trim() && `\n\n########## E-JOURNAL (separat gespeichert) ##########\n${journal}`);
}

function tell(error: unknown): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('error'), messageOf(error));
}

export async function exportNexiLog(short = false): Promise<void> {
  const { t } = useLanguageStore.getState();
  try {
    const text = await nexiLogText(short);
    if (text === null) return showAlert(t('nexi_log_export'), t('nexi_log_empty'));
    await shareText(text, 'nexi-opi.log');
  } catch (error) {
    tell(error);
  }
}

/** Sends it to a support computer, such as "192.168.1.170:9999". */
export async function sendNexiLog(address: string): Promise<void> {
  const { t } = useLanguageStore.getState();
  const [host = '', port] = address.split(':');
  if (!host.trim()) return tell(t('nexi_support_host'));
  try {
    const length = await sendNexiLogTcp(host.trim(), Number.parseInt(port || SUPPORT_PORT, 10));
    showToast(`${t('nexi_log_sent')} (${length})`);
  } catch (error) {
    tell(error);
  }
}

export async function removeNexiLog(): Promise<void> {
  const { t } = useLanguageStore.getState();
  // The success notice hangs on the clearing itself; if that fails, no notice appears.
  await clearNexiLog().then(
    () => showToast(t('nexi_log_cleared')),
    () => {},
  );
}
