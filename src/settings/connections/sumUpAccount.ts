/*
 * Signs the SumUp reader in and out and keeps whether it is signed in. A key stored on this device
 * is tried first; without one, the session helper signs in through the service. If that first
 * attempt throws, a key served by the service is the second and last try. Inside the sign-in a
 * failure travels as a text and null means success, so the handler has one place to tell the
 * outcome.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { credentials } from '../../platform/credentials.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import {
  isSumUpAvailable,
  sumUpIsLoggedIn,
  sumUpLogin,
  sumUpLogout,
  sumUpOpenCardReaderPage,
} from '../../terminals/sumup/sumUp.ts';
import { ensureSumUpSession, resetSumUpSessionCache, type SumUpSession } from '../../terminals/sumup/sumUpSession.ts';
import type { Slice } from '../slice.ts';
import { SUMUP_API_KEY } from './terminalCopy.ts';

/** The card reader's account: signed in with the key of this device, else with what the service hands out. */
export interface SumUpAccount {
  sumUpLoggedIn: boolean;
  sumUpBusy: boolean;
  checkSumUpStatus: () => Promise<void>;
  handleSumUpLogin: () => Promise<void>;
  handleSumUpCardReader: () => Promise<void>;
  handleSumUpLogout: () => Promise<void>;
}

function tell(text: string): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('error'), text);
}

/**
 * Says first what the user can act on, then the reader's own message after a blank line, if there
 * is one.
 */
function failureText({ configured, errorCode = '', errorMessage }: SumUpSession): string {
  const { t } = useLanguageStore.getState();
  if (!configured) return t('sumup_not_configured');
  const isRefused = ['token_invalid', 'affiliate_key_invalid'].includes(errorCode);
  return [t(isRefused ? 'sumup_token_invalid' : 'sumup_login_failed'), errorMessage].filter(Boolean).join('\n\n');
}

/** Answers what went wrong, if anything did. */
async function signIn(): Promise<string | null> {
  const key = await credentials.get(SUMUP_API_KEY);
  if (key) {
    // A refusal throws from here, and that is what leads on to the served key.
    await sumUpLogin(key);
    return null;
  }
  // The cache is emptied and the session forced, so that an earlier failed attempt does not answer
  // for this one.
  resetSumUpSessionCache();
  const session = await ensureSumUpSession({ force: true });
  return session.loggedIn ? null : failureText(session);
}

/** The key of this device was refused; the service may know a better one. */
async function signInWithServedKey(): Promise<string | null> {
  const { t } = useLanguageStore.getState();
  // A failed request counts like an answer without a key: both end in 'sumup_not_configured'.
  const answer = await api.get('/pos/sumup/credentials').catch(() => null);
  const affiliateKey = filledText(fieldsOf(answer?.data).affiliateKey);
  if (!affiliateKey) return t('sumup_not_configured');
  // The fallback keeps the text from being empty, as the caller would take an empty text for
  // success.
  return sumUpLogin(affiliateKey).then(
    () => null,
    (error) => messageOf(error) || t('sumup_login_failed'),
  );
}

export const sumUpAccount: Slice<SumUpAccount> = (set, get) => ({
  sumUpLoggedIn: false,
  sumUpBusy: false,

  checkSumUpStatus: async () => {
    // A check that fails counts as signed out. Where SumUp is not available, the state stays as it
    // is.
    if (isSumUpAvailable()) set({ sumUpLoggedIn: await sumUpIsLoggedIn().catch(() => false) });
  },
  handleSumUpLogin: async () => {
    // A second tap during a sign-in does nothing.
    if (get().sumUpBusy) return;
    set({ sumUpBusy: true });
    // Only a thrown error leads to the second try; a text from the first one is final.
    const failure = await signIn().catch(signInWithServedKey);
    set({ sumUpBusy: false, ...(!failure && { sumUpLoggedIn: true }) });
    const { t } = useLanguageStore.getState();
    if (failure) tell(failure);
    else showToast(t('sumup_login_success'));
  },
  handleSumUpCardReader: async () => {
    const { t } = useLanguageStore.getState();
    await sumUpOpenCardReaderPage().catch((error) => tell(messageOf(error) || t('sumup_reader_failed')));
  },
  handleSumUpLogout: async () => {
    await sumUpLogout().catch((error) => tell(messageOf(error)));
    resetSumUpSessionCache();
    set({ sumUpLoggedIn: false });
  },
});
