import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatDateAndTime, printLocale } from '../../i18n/printLocale.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { ask } from '../../platform/ask.ts';
import { fieldsOf, filledText, textOf } from '../../platform/outsideData.ts';
import { storedMarker } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, statusOf } from '../../service/apiFailure.ts';
import { isSurelyRefused } from '../../service/openChoices.ts';
import { isPermanentClientError } from '../../service/queue/replayRules.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { userHasPermission } from '../../session/signedInUser.ts';
import { once } from '../runningWork.ts';
import { untilClear } from '../untilClear.ts';
import { useCashStatusStore } from './cashStatusStore.ts';
import { printSkimReceipt } from './skimReceipt.ts';

/** Cash that somebody has taken out of the drawer. */
export interface Skim {
  /** Sent again under it, it is booked once. */
  key: string;
  amountCents: number;
  note: string;
  at: number;
  takenBy: string;
}

function readSkim(value: unknown): Skim | undefined {
  const { key, amountCents, note, at, takenBy } = fieldsOf(value);
  const known = filledText(key);
  if (!known) return undefined;
  return {
    key: known,
    amountCents: wholeCents(amountCents),
    note: textOf(note),
    at: wholeCents(at),
    takenBy: textOf(takenBy),
  };
}

/** On the device from before it is first sent until staff know what became of it. */
export const openSkim = storedMarker('cash_skim_open_v1', readSkim);

export interface SkimResult {
  /** "open" while nobody knows. */
  is: 'booked' | 'refused' | 'open';
  /** The text that says why, if there is something to say. */
  errorKey?: string;
}

/** Sends it once more, or for the first time. */
export async function sendSkim({ key, amountCents, note }: Skim, isAgain: boolean): Promise<SkimResult> {
  const options = { headers: { 'Idempotency-Key': key }, unclearIsNoAnswer: true };
  try {
    await api.post('/pos/cash-skim', { amountCents, ...(note && { note }) }, options);
    return { is: 'booked' };
  } catch (error) {
    // A service that has a fault may have booked it all the same.
    const isRefused = isPermanentClientError(statusOf(error)) && isSurelyRefused(error, isAgain);
    if (errorCodeOf(error) === 'permission_denied')
      return { is: isRefused ? 'refused' : 'open', errorKey: 'cash_skim_no_permission' };
    return isRefused ? { is: 'refused', errorKey: 'cash_skim_failed' } : { is: 'open', errorKey: 'ccb_err_retry' };
  }
}

/** Sends an earlier one again as it was. Staff hear of the outcome, with how much it was, and when. */
export async function finishEarlierSkim(skim: Skim): Promise<SkimResult> {
  const result = await sendSkim(skim, true);
  const { is } = result;
  if (is === 'open') return result;
  if (is === 'booked') {
    void useCashStatusStore.getState().refresh();
    void printSkimReceipt(skim.amountCents, skim.note, skim);
  }
  const { t, language } = useLanguageStore.getState();
  const text = [
    t(is === 'booked' ? 'cash_skim_success' : 'cash_skim_failed'),
    `${formatChf(skim.amountCents)}, ${formatDateAndTime(new Date(skim.at), printLocale(language))}`,
  ].join('\n\n');
  await ask(t('cash_skim_title'), text, [{ label: 'OK', answers: true }]);
  await openSkim.change(() => null);
  return { is };
}

/** Finds out what became of a withdrawal whose answer got lost, or that the last run of the register left unfinished. */
export const settleEarlierSkim = untilClear(async () => {
  // Who may do it comes at another sign-in.
  if (!userHasPermission(useAuthStore.getState().user, 'pos.cash_skim')) return true;
  let isClear = false;
  await once('skimming', async () => {
    const earlier = await surely(openSkim.read);
    isClear = !earlier || (await finishEarlierSkim(earlier)).is !== 'open';
  });
  return isClear;
});
