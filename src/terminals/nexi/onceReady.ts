/*
 * Runs a money movement, clears at most two obstacles that the terminal reports, and puts the
 * answer into words. `onceReady` handles the pending ticket before the login, since the second
 * attempt may still answer `Loggedout`; `move` thus runs one to three times and must build a new
 * request on each call. A result that is still no success goes back to the caller, and
 * `refusalText` finds the message for it.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { CardDetails } from '../cardDetails.ts';
import type { TerminalReceipts, TerminalTalk } from '../cardDriver.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { nexiEnsureLoggedIn, nexiTicketReprint } from './nexiTerminal.ts';
import type { NexiCardResult } from './opiAnswers.ts';

export const screenLanguage = (): string => useLanguageStore.getState().language.slice(0, 2) || 'de';

export const receiptsOf = (printed: Partial<Pick<CardDetails, 'cardholderReceipt' | 'merchantReceipt'>> | null) =>
  ({
    terminal: 'Nexi',
    cardholder: printed?.cardholderReceipt ?? [],
    merchant: printed?.merchantReceipt ?? [],
  }) satisfies TerminalReceipts;

/** Moves money; a terminal that first wants its last receipt printed, or somebody signed in, gets that. */
export async function onceReady(
  config: NexiConfig,
  { say, print }: TerminalTalk,
  move: () => Promise<NexiCardResult>,
): Promise<NexiCardResult> {
  const { t } = useLanguageStore.getState();
  const lang = screenLanguage();
  let result = await move();
  if (result.overallResult === 'PrintLastTicket') {
    say(t('nexi_reprint_auto'));
    // A failed reprint becomes null, so `print` gets empty lists and the second attempt still
    // takes place.
    print(receiptsOf(await nexiTicketReprint(config, lang).catch(() => null)));
    result = await move();
  }
  if (result.overallResult === 'Loggedout') {
    say(t('nexi_login_auto'));
    // Where the login fails, the `Loggedout` result stays and `refusalText` turns it into
    // `nexi_logged_out`.
    if (await nexiEnsureLoggedIn(config, lang)) result = await move();
  }
  return result;
}

const REFUSALS: Readonly<Record<string, string>> = {
  Aborted: 'nexi_aborted',
  TimedOut: 'nexi_timed_out',
  Loggedout: 'nexi_logged_out',
  PrintLastTicket: 'nexi_device_unavailable',
  DeviceUnavailable: 'nexi_device_unavailable',
};

/** Why the terminal has not asked for a card, or got none; undefined where the card itself was turned down. */
export function refusalText({ overallResult }: NexiCardResult): string | undefined {
  // The text comes from the terminal, so only own keys count; a word such as "constructor" would
  // otherwise find an inherited member.
  const key = Object.hasOwn(REFUSALS, overallResult) ? REFUSALS[overallResult] : undefined;
  return key && useLanguageStore.getState().t(key);
}
