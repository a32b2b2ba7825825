import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf, filledText, isRecord } from '../../platform/outsideData.ts';
import { storedMarker } from '../../platform/storedValues.ts';
import { api } from '../../service/api.ts';
import { isNetworkFailure, statusOf } from '../../service/apiFailure.ts';
import { reportTimTxEvent } from '../terminalEvents.ts';
import { credentialsFingerprint } from './credentialsFingerprint.ts';
import { isSumUpAvailable, sumUpIsLoggedIn, sumUpLoginWithToken, sumUpPrepareCheckout } from './sumUp.ts';

/*
 * Signs the card reader in with what the service hands out. Credentials that the reader has refused are not tried again
 * until they change or somebody asks for it.
 */

interface SignInFailure {
  /** "not_configured", "token_invalid", "affiliate_key_invalid", "network", "busy", "server_error" or "login_failed". */
  errorCode?: string;
  errorMessage?: string;
  /** The maker's own number for it. */
  sdkResultCode?: number;
}

export interface SumUpSession extends SignInFailure {
  available: boolean;
  configured: boolean;
  loggedIn: boolean;
  /** The credentials were refused before, and not tried again. */
  rejected?: boolean;
}

type Rejection = SignInFailure & { fp: string; at: string };

const CACHED_MS = 60_000;
const LONGEST_NOTE = 480;
const SDK_CODES: Record<number, string> = { 5: 'token_invalid', 10: 'affiliate_key_invalid', 6: 'network' };

const absent: SumUpSession = { available: false, configured: false, loggedIn: false };
const signedIn: SumUpSession = { available: true, configured: true, loggedIn: true };

const rejection = storedMarker<Rejection>('sumup_rejected_credentials_v1', (stored) =>
  isRecord(stored) && typeof stored.fp === 'string' ? (stored as unknown as Rejection) : undefined,
);

let cached: { at: number; session: SumUpSession } | undefined;
let inFlight: Promise<SumUpSession> | undefined;
let lastReported: string | undefined;

/** Forgets what failed, but not which credentials were refused. */
export function resetSumUpSessionCache(): void {
  cached = undefined;
  lastReported = undefined;
}

const sdkResultCodeOf = (error: unknown): number | undefined => {
  const { userInfo, resultCode } = fieldsOf(error);
  const code = fieldsOf(userInfo).resultCode ?? resultCode;
  return typeof code === 'number' ? code : undefined;
};

function classify(error: unknown): SignInFailure {
  const sdkResultCode = sdkResultCodeOf(error);
  const status = statusOf(error);
  const failure = { errorMessage: messageOf(error), ...(sdkResultCode !== undefined && { sdkResultCode }) };
  const known = SDK_CODES[sdkResultCode ?? -1];
  if (known) return { ...failure, errorCode: known };
  if (fieldsOf(error).code === 'BUSY') return { ...failure, errorCode: 'busy' };
  if (status !== undefined) return { errorCode: 'server_error', errorMessage: `HTTP ${status}` };
  return { ...failure, errorCode: isNetworkFailure(error) ? 'network' : 'login_failed' };
}

/** Whether the reader has refused the credentials themselves: trying them again changes nothing. */
function isDefiniteRejection(error: unknown): boolean {
  const { code } = fieldsOf(error);
  if (code === 'LOGIN_FAILED') return sdkResultCodeOf(error) !== 6;
  return code === 'RESULT_ERROR' || (code === 'LOGIN_ERROR' && /No result data|Empty result/.test(messageOf(error)));
}

async function signIn(force: boolean): Promise<SumUpSession> {
  const failed: SumUpSession = { available: true, configured: true, loggedIn: false };
  let answer: unknown;
  try {
    answer = (await api.get('/pos/sumup/credentials')).data;
  } catch (error) {
    return { ...failed, configured: false, ...classify(error) };
  }
  const { configured, affiliateKey, accessToken, error: reason } = fieldsOf(answer);
  const [key, token, errorMessage] = [affiliateKey, accessToken, reason].map(filledText);
  if (configured !== true || !key || !token) {
    const errorCode = errorMessage === 'token_invalid' ? errorMessage : 'not_configured';
    return { ...failed, configured: false, errorCode, ...(errorMessage && { errorMessage }) };
  }

  const fp = credentialsFingerprint(key, token);
  const refused = await rejection.read().catch(() => null);
  if (!force && refused?.fp === fp) {
    const { fp: _fp, at: _at, ...failure } = refused;
    return { ...failed, rejected: true, errorCode: 'login_failed', ...failure };
  }
  const refuse = (failure: SignInFailure) =>
    rejection.change(() => ({ fp, at: new Date(now()).toISOString(), ...failure }));
  try {
    await sumUpLoginWithToken(key, token);
  } catch (error) {
    const failure = classify(error);
    if (failure.errorCode === 'busy')
      return { ...failed, ...failure, loggedIn: await sumUpIsLoggedIn().catch(() => false) };
    if (isDefiniteRejection(error)) await refuse(failure);
    return { ...failed, ...failure };
  }
  if (!(await sumUpIsLoggedIn())) {
    const failure = { errorCode: 'login_failed', errorMessage: 'not logged in after token login' };
    await refuse(failure);
    return { ...failed, ...failure };
  }
  await rejection.change(() => null);
  sumUpPrepareCheckout().catch(() => {});
  return signedIn;
}

/** Tells the back office of each new kind of failure, once. */
function report({ rejected, errorCode, errorMessage = '', sdkResultCode }: SumUpSession): void {
  if (rejected || !errorCode || ['not_configured', 'busy', lastReported].includes(errorCode)) return;
  lastReported = errorCode;
  const sdk = sdkResultCode === undefined ? '' : ` (sdk ${sdkResultCode})`;
  reportTimTxEvent({
    type: 'SUMUP_LOGIN_FAILED',
    source: 'POS_PAYMENT',
    amountCents: 0,
    currency: 'CHF',
    note: `sumup login: ${errorCode}${sdk} ${errorMessage}`.slice(0, LONGEST_NOTE),
  });
}

async function signInOnce(force: boolean): Promise<SumUpSession> {
  const session = await signIn(force).catch(
    (error): SumUpSession => ({ available: true, configured: false, loggedIn: false, ...classify(error) }),
  );
  inFlight = undefined;
  if (session.loggedIn) resetSumUpSessionCache();
  else {
    cached = { at: now(), session };
    report(session);
  }
  return session;
}

/** Signs the reader in, unless it is. A forced try passes over what failed before. Never fails. */
export async function ensureSumUpSession({ force = false }: { force?: boolean } = {}): Promise<SumUpSession> {
  if (!isSumUpAvailable()) return absent;
  if (await sumUpIsLoggedIn().catch(() => false)) {
    cached = undefined;
    void rejection.change(() => null);
    return signedIn;
  }
  if (!force && cached && now() - cached.at < CACHED_MS) return cached.session;
  inFlight ??= signInOnce(force);
  return inFlight;
}
