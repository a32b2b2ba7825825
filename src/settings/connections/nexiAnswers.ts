/*
 * Turns each service of the Nexi terminal into a short text for the settings, led by ✓ or ✗. A
 * table maps the service's name to a function that calls the terminal and words its answer;
 * askNexi looks it up and also words whatever is thrown. Three services share one general wording,
 * the others pick their own details. Nothing is shown, printed or stored here: the caller gets the
 * text and, after a reprint, the guest's receipt.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import type { NexiConfig } from '../../terminals/nexi/nexiConfig.ts';
import { NexiError } from '../../terminals/nexi/nexiExchange.ts';
import {
  nexiCloseDay,
  nexiContactAcq,
  nexiContactTMS,
  nexiGetStatus,
  nexiLogin,
  nexiRepeatLastMessage,
  nexiTicketReprint,
} from '../../terminals/nexi/nexiTerminal.ts';
import type { NexiServiceResult } from '../../terminals/nexi/opiAnswers.ts';
import { elementTexts } from '../../terminals/nexi/opiText.ts';

/** What the terminal answers to a service, as the owner reads it. */
interface ServiceAnswer {
  text: string;
  /** For the receipt printer. */
  receipt?: string[];
}

/** In the order of their buttons. */
export const NEXI_SERVICES = ['status', 'tms', 'acq', 'reprint', 'repeat', 'login', 'closeday'] as const;
export type NexiService = (typeof NEXI_SERVICES)[number];

const LANGUAGE = 'de';
/**
 * Leaves out undefined alone. An empty text would stay as a blank line, so callers turn it into
 * undefined or a dash first.
 */
const lines = (...texts: (string | undefined)[]): string => texts.filter((text) => text !== undefined).join('\n');

async function askStatus(config: NexiConfig): Promise<ServiceAnswer> {
  const { success, overallResult, status = {}, rawResponse } = await nexiGetStatus(config, LANGUAGE);
  if (!success) return { text: `✗ ${overallResult}` };
  const { TerminalID, AppVersion, TerminalIP } = status;
  // The acquirers are read from the raw answer, as the parsed status is used for single values
  // only. None found shows as a dash.
  const acquirers = elementTexts(rawResponse, 'Acq').join(', ');
  return {
    text: lines(
      `✓ ${useLanguageStore.getState().t('nexi_status_ok')}`,
      `TID ${TerminalID || '?'} · App ${AppVersion || '?'} · ${TerminalIP || config.terminalIp}`,
      `ACQ: ${acquirers || '–'}`,
    ),
  };
}

async function askLastAnswer(config: NexiConfig): Promise<ServiceAnswer> {
  const { service, asCard } = await nexiRepeatLastMessage(config, LANGUAGE);
  if (!service.success) return { text: `✗ ${service.overallResult}` };
  // The header tells of the repeated message, the service result of the repeating itself. So '✓'
  // can stand above a last transaction that failed.
  const { requestType, requestId, overallResult } = service.originalHeader ?? {};
  // The line with the reference needs an approved payment with its card, otherwise it is left out.
  // The amount is in cents: 450 becomes 'CHF 4.50'.
  const { approved, card, finalTotalCents = 0 } = asCard;
  return {
    text: lines(
      '✓ RepeatLastMessage',
      `Letzte Transaktion: ${requestType || '?'} RequestID ${requestId || '?'} → ${overallResult || '?'}`,
      approved && card
        ? `Ref ${card.terminalRef} · ${card.cardBrand} ${card.cardLast4} · CHF ${(finalTotalCents / 100).toFixed(2)}`
        : undefined,
    ),
  };
}

async function askReprint(config: NexiConfig): Promise<ServiceAnswer> {
  const { approved, overallResult, merchantReceipt, cardholderReceipt } = await nexiTicketReprint(config, LANGUAGE);
  // Either sign is enough: a reprint that is not marked as approved still counts when its overall
  // result is 'Success'.
  if (!approved && overallResult !== 'Success') return { text: `✗ ${overallResult}` };
  const receipts = [...merchantReceipt, ...cardholderReceipt].join('\n');
  const text = lines(`✓ ${useLanguageStore.getState().t('nexi_test_reprint')}`, receipts || '–');
  // With no receipt for the guest the length is 0, and spreading 0 adds nothing. The field is then
  // absent, which tells the caller not to print.
  return { text, ...(cardholderReceipt.length && { receipt: cardholderReceipt }) };
}

const askFor =
  (service: (config: NexiConfig, lang?: string) => Promise<NexiServiceResult>) =>
  async (config: NexiConfig): Promise<ServiceAnswer> => {
    const { success, overallResult, receipts } = await service(config, LANGUAGE);
    // Lines are joined first, then receipts: [['A', 'B'], ['C']] reads A, B, ---, C, each on its
    // own line.
    const papers = receipts.map((receipt) => receipt.join('\n')).join('\n---\n');
    return { text: lines(`${success ? '✓' : '✗'} ${overallResult}`, papers || undefined) };
  };

async function signIn(config: NexiConfig): Promise<ServiceAnswer> {
  const { success, overallResult } = await nexiLogin(config, LANGUAGE);
  return { text: `${success ? '✓' : '✗'} Login ${overallResult}` };
}

const services: Record<NexiService, (config: NexiConfig) => Promise<ServiceAnswer>> = {
  status: askStatus,
  tms: askFor(nexiContactTMS),
  acq: askFor(nexiContactAcq),
  reprint: askReprint,
  repeat: askLastAnswer,
  login: signIn,
  closeday: askFor(nexiCloseDay),
};

const knownFailures: Partial<Record<string, string>> = {
  NEXI_UNREACHABLE: 'nexi_terminal_unavailable',
  NEXI_BUSY: 'nexi_terminal_busy',
};

/** Never fails: what went wrong is the answer. */
export async function askNexi(service: NexiService, config: NexiConfig): Promise<ServiceAnswer> {
  try {
    return await services[service](config);
  } catch (error) {
    // Unreachable and busy terminals get a translated text. Another code, no code or another kind
    // of error falls back to the error's own message.
    const known = error instanceof NexiError && knownFailures[error.code ?? ''];
    return { text: `✗ ${known ? useLanguageStore.getState().t(known) : messageOf(error)}` };
  }
}
