import { create } from 'zustand';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { sleep } from '../../platform/clock.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { type CardProviderLock, effectiveProviderPref, providerVisible } from '../../shop/cardProviderLock.ts';
import { selectCardProviderLock, useCardProviderLockStore } from '../../shop/cardProviderLockStore.ts';
import { loadNexiConfig, type NexiConfig } from '../../terminals/nexi/nexiConfig.ts';
import { startNexiListener } from '../../terminals/nexi/nexiListener.ts';
import { checkPostfinanceConfigured } from '../../terminals/postfinance/postfinance.ts';
import { isSumUpAvailable, sumUpDetectInstalledApp, sumUpPrepareCheckout } from '../../terminals/sumup/sumUp.ts';
import { ensureSumUpSession, type SumUpSession } from '../../terminals/sumup/sumUpSession.ts';
import {
  isTimAvailable,
  storedTimAddress,
  timConnect,
  timGetStatus,
  timPortOf,
} from '../../terminals/worldline/timTerminal.ts';

/*
 * Which card terminals this register can charge on. Asked at each opening of the payment dialog; until an answer is
 * there, the last one holds.
 */

export type CardProvider = 'SUMUP' | 'WORLDLINE' | 'POSTFINANCE' | 'NEXI';
export const CARD_PROVIDER_NAMES: Readonly<Record<CardProvider, string>> = {
  SUMUP: 'SumUp',
  WORLDLINE: 'Worldline',
  POSTFINANCE: 'PostFinance',
  NEXI: 'Nexi',
};
/** "ASK": the cashier chooses each time. */
export type CardPreference = CardProvider | 'ASK';
const PREFERENCES: readonly CardPreference[] = ['WORLDLINE', 'SUMUP', 'POSTFINANCE', 'NEXI', 'ASK'];
const PREFERENCE_KEY = 'pos_card_provider';

export interface WorldlineConfig {
  terminalIp: string;
  terminalPort: number;
}

interface CardTerminals {
  sumUpLoggedIn: boolean;
  /** The maker's own app could take a payment. */
  sumUpAppInstalled: boolean;
  /** Why the reader is not signed in. */
  sumUpHint: string;
  worldlineConfig: WorldlineConfig | null;
  postfinanceConfigured: boolean;
  nexiConfig: NexiConfig | null;
  preference: CardPreference;
}

export const useCardTerminals = create<CardTerminals>(() => ({
  sumUpLoggedIn: false,
  sumUpAppInstalled: false,
  sumUpHint: '',
  worldlineConfig: null,
  postfinanceConfigured: false,
  nexiConfig: null,
  preference: 'ASK',
}));

function sumUpHintOf({ loggedIn, configured, errorCode = '', errorMessage }: SumUpSession, t: Translate): string {
  if (loggedIn || !configured || !errorCode || errorCode === 'busy') return '';
  return ['token_invalid', 'affiliate_key_invalid'].includes(errorCode)
    ? t('sumup_token_invalid')
    : `${t('sumup_session_error')}: ${errorMessage || errorCode}`;
}

export async function checkSumUp(): Promise<void> {
  const set = useCardTerminals.setState;
  if (!isSumUpAvailable()) {
    set({ sumUpLoggedIn: false, sumUpAppInstalled: false, sumUpHint: '' });
    return;
  }
  sumUpDetectInstalledApp().then(
    ({ anyInstalled }) => set({ sumUpAppInstalled: anyInstalled }),
    () => set({ sumUpAppInstalled: false }),
  );
  const session = await ensureSumUpSession();
  set({ sumUpLoggedIn: session.loggedIn, sumUpHint: sumUpHintOf(session, useLanguageStore.getState().t) });
  if (session.loggedIn) await sumUpPrepareCheckout().catch(() => {});
}

async function servedWorldline(): Promise<WorldlineConfig | null> {
  const { configured, terminalIp, terminalPort } = fieldsOf((await api.get('/pos/wordline/credentials')).data);
  const address = textOf(terminalIp);
  return configured === true && address ? { terminalIp: address, terminalPort: timPortOf(terminalPort) } : null;
}

/** Finds the terminal and connects it, so that it is ready when a guest pays by card. */
export async function checkWordline(): Promise<void> {
  const stored = await storedTimAddress().catch(() => null);
  const worldlineConfig = stored ?? (await servedWorldline().catch(() => null));
  useCardTerminals.setState({ worldlineConfig });
  if (!worldlineConfig || !isTimAvailable()) return;
  try {
    const { terminalIp, terminalPort } = worldlineConfig;
    if (!(await timGetStatus())?.busy) await timConnect(terminalIp, terminalPort, { tipAllowed: true });
  } catch {
    // The payment connects again, and says then what is wrong.
  }
}

async function checkNexi(): Promise<void> {
  const nexiConfig = await loadNexiConfig();
  useCardTerminals.setState({ nexiConfig });
  if (nexiConfig) startNexiListener(nexiConfig.listenPort, nexiConfig.workstationId, nexiConfig.terminalIp);
}

/** Who takes this register's cards; undefined when nobody has chosen. */
export async function storedCardPreference(): Promise<CardPreference | undefined> {
  const stored = await storage.get(PREFERENCE_KEY);
  return PREFERENCES.find((each) => each === stored);
}

/** Holds for the next payment, also where the device cannot store it. */
export async function keepCardPreference(preference: CardPreference): Promise<void> {
  useCardTerminals.setState({ preference });
  await storage.set(PREFERENCE_KEY, preference);
}

async function readPreference(): Promise<void> {
  const preference = await storedCardPreference();
  if (preference) useCardTerminals.setState({ preference });
}

const LONGEST_CHECK_MS = 5000;
let firstCheck: Promise<unknown> | undefined;

/**
 * Waits until each terminal was asked for once: while only one is known, the others would be passed over. No guest waits
 * longer than this for one that does not answer.
 */
export const terminalsKnown = (): Promise<unknown> => Promise.race([firstCheck, sleep(LONGEST_CHECK_MS)]);

/** None waits for another, and the dialog waits for none. */
export function loadCardTerminals(): void {
  const checkPostfinance = async () =>
    useCardTerminals.setState({ postfinanceConfigured: await checkPostfinanceConfigured() });
  const checks = Promise.all(
    [checkSumUp, checkWordline, checkPostfinance, checkNexi, readPreference].map((check) =>
      check().catch((error) => console.warn('[Payment] Kartenterminal nicht geprüft:', error)),
    ),
  );
  firstCheck ??= checks;
}

/** The terminals that can be charged on now, in the order in which they are offered. */
export function cardProvidersOf(terminals: CardTerminals, lock: CardProviderLock): CardProvider[] {
  const { sumUpLoggedIn, sumUpAppInstalled, worldlineConfig, postfinanceConfigured, nexiConfig } = terminals;
  const isReady: Record<CardProvider, boolean> = {
    SUMUP: sumUpLoggedIn || sumUpAppInstalled,
    WORLDLINE: !!worldlineConfig && isTimAvailable(),
    POSTFINANCE: postfinanceConfigured,
    NEXI: !!nexiConfig,
  };
  return (Object.keys(isReady) as CardProvider[]).filter(
    (provider) => isReady[provider] && providerVisible(lock, provider),
  );
}

const currentLock = (): CardProviderLock =>
  selectCardProviderLock(useCardProviderLockStore.getState(), useAuthStore.getState().posLocationId);

export const currentCardProviders = (): CardProvider[] => cardProvidersOf(useCardTerminals.getState(), currentLock());

/** The same for a screen. */
export function useCardProviders(): CardProvider[] {
  const terminals = useCardTerminals();
  const locationId = useAuthStore((state) => state.posLocationId);
  const lock = useCardProviderLockStore((state) => selectCardProviderLock(state, locationId));
  return cardProvidersOf(terminals, lock);
}

/** The terminal to start without asking: the preferred one, else the only one. */
export function soleProvider(): CardProvider | undefined {
  const providers = currentCardProviders();
  const preference = effectiveProviderPref(currentLock(), useCardTerminals.getState().preference);
  return providers.find((provider) => provider === preference) ?? (providers.length === 1 ? providers[0] : undefined);
}
