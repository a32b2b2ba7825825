import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import type { CardDetails } from '../cardDetails.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { NexiError } from './nexiExchange.ts';
import { nexiLog } from './nexiLog.ts';
import { clearNexiPending, getNexiPending, type NexiPendingMarker, nexiPendingIsRefund } from './nexiPending.ts';
import { nexiEnsureLoggedIn, nexiRepeatLastMessage, nexiTicketReprint } from './nexiTerminal.ts';
import {
  brandFromCardCircuit,
  lastFourOf,
  type NexiCardResult,
  type NexiServiceResult,
  type OriginalHeader,
  tipBeyond,
} from './opiAnswers.ts';
import { readCents } from './opiText.ts';

/*
 * After a request without an answer, the terminal is asked what it did last.
 */

interface Found {
  pending: NexiPendingMarker;
  originalHeader?: OriginalHeader | undefined;
  /** For the cashier. */
  detail?: string;
  /** With "unknown": what the terminal answered instead of repeating its last message; absent when it did not answer. */
  answered?: string;
}

export type NexiPurchaseRecovery =
  | { status: 'none' }
  | ({ status: 'refund' | 'unknown' | 'failed' } & Found)
  /** Only the cashier can tell, by the terminal's receipt. */
  | ({ status: 'manual'; receipt?: string[] } & Found)
  | ({ status: 'success'; card: CardDetails; receipt: string[] } & Found);

export type NexiRefundRecovery = { status: 'none' } | ({ status: 'unknown' | 'done' | 'unclear' | 'not_done' } & Found);

export type NexiRecoveryResult = NexiPurchaseRecovery | NexiRefundRecovery;

const TRANSACTIONS = ['CardPayment', 'PaymentRefund', 'PaymentReversal', 'CardReservation'];

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

const failureDetail = (error: unknown): string =>
  error instanceof NexiError && error.code === 'NEXI_UNREACHABLE'
    ? text('nexi_terminal_unreachable_short')
    : messageOf(error);

/** Asks for the last answer; a terminal that was signed out by a power cut is signed in first. */
async function askLast(config: NexiConfig, pending: NexiPendingMarker, tag: string, lang?: string) {
  let last = await nexiRepeatLastMessage(config, lang);
  if (last.service.overallResult === 'Loggedout' && (await nexiEnsureLoggedIn(config, lang)))
    last = await nexiRepeatLastMessage(config, lang);
  const { originalHeader = null, overallResult } = last.service;
  nexiLog(
    tag,
    `pending=${pending.requestId} originalHeader=${JSON.stringify(originalHeader)} overall=${overallResult}`,
  );
  return last;
}

/** What the terminal's last request was: ours, a later transaction (so ours never ran), or nothing that proves anything. */
function lastRequest(
  { originalHeader }: NexiServiceResult,
  { requestId, terminalIp }: NexiPendingMarker,
  config: NexiConfig,
): 'ours' | 'transaction' | 'other' {
  const { requestId: last = '', requestType = '', workstationId = '' } = originalHeader ?? {};
  const byThisRegister = !workstationId || workstationId === config.workstationId;
  if (byThisRegister && last && last === requestId) return 'ours';
  const onThisTerminal = !terminalIp || terminalIp === config.terminalIp;
  return byThisRegister && onThisTerminal && TRANSACTIONS.includes(requestType) ? 'transaction' : 'other';
}

const refusedToTell = (pending: NexiPendingMarker, answered: string) =>
  ({ status: 'unknown', pending, answered, detail: `RepeatLastMessage: ${answered}` }) as const;

const linesOf = ({ cardholderReceipt, merchantReceipt }: NexiCardResult): string[] =>
  cardholderReceipt.length ? cardholderReceipt : merchantReceipt;

/** A failed reprint proves nothing and harms nothing. */
const reprint = (config: NexiConfig, lang?: string): Promise<NexiCardResult | undefined> =>
  nexiTicketReprint(config, lang).catch(() => undefined);

const RECEIPT_BRANDS =
  /\n\s*(MASTERCARD|MAESTRO|VISA|V PAY|VPAY|TWINT|AMEX|AMERICAN EXPRESS|DINERS|JCB|POSTFINANCE|POSTCARD|UNIONPAY|BONCARD)/i;

/**
 * The card as the terminal's receipt shows it; what the receipt does not tell comes from the marker. `madeUp` begins
 * a reference that no receipt names.
 */
export function cardFromReceipt(
  lines: string[],
  { requestId, amountCents }: NexiPendingMarker,
  madeUp = 'RLM-',
): CardDetails {
  const receipt = lines.join('\n');
  const find = (pattern: RegExp): string | undefined => pattern.exec(receipt)?.[1];
  const totalCents = readCents(find(/Total-EFT CHF:\s*([\d.]+)/i));
  return {
    terminalRef: find(/TRX\.? REF-N[or]\.?:\s*(\d+)/i) ?? madeUp + requestId,
    approvalCode: find(/Auth\.? Code:\s*(\d+)/i) ?? '',
    cardBrand: brandFromCardCircuit(find(RECEIPT_BRANDS) ?? ''),
    cardLast4: lastFourOf(find(/\b(\d{6}X{6}\d{4}|X{12}\d{4})\b/) ?? ''),
    capturedAt: new Date(now()).toISOString(),
    terminalProvider: 'nexi',
    finalTotalCents: totalCents ?? amountCents,
    requestedTotalCents: amountCents,
    terminalTipExtraCents: tipBeyond(amountCents, totalCents),
  };
}

/** The charge that the terminal confirms, with its receipt. */
async function confirmedCharge(
  config: NexiConfig,
  pending: NexiPendingMarker,
  asCard: NexiCardResult,
  lang?: string,
): Promise<{ card: CardDetails; receipt: string[] }> {
  const { amountCents } = pending;
  const known = asCard.card && {
    ...asCard.card,
    requestedTotalCents: amountCents,
    terminalTipExtraCents: tipBeyond(amountCents, asCard.finalTotalCents),
  };
  if (known && asCard.cardholderReceipt.length) return { card: known, receipt: asCard.cardholderReceipt };
  const printed = await reprint(config, lang);
  const receipt = printed ? linesOf(printed) : asCard.cardholderReceipt;
  const card = known ?? cardFromReceipt(receipt, pending);
  const { merchantReceipt, cardholderReceipt } = printed ?? {};
  return { card: { ...card, ...(merchantReceipt && { merchantReceipt, cardholderReceipt }) }, receipt };
}

/**
 * Finds out what became of a charge without an answer. Never fails: what it cannot find out is "unknown". The marker goes
 * only where nothing was charged.
 */
export async function nexiRecoverPending(config: NexiConfig, lang?: string): Promise<NexiPurchaseRecovery> {
  const pending = await getNexiPending();
  if (!pending) return { status: 'none' };
  if (nexiPendingIsRefund(pending)) return { status: 'refund', pending };
  try {
    const { service, asCard } = await askLast(config, pending, 'RECOVERY RepeatLastMessage', lang);
    const { originalHeader, success, overallResult } = service;
    if (!success) return refusedToTell(pending, overallResult);
    const found = { pending, originalHeader };
    const last = lastRequest(service, pending, config);
    if (last === 'other') {
      const printed = await reprint(config, lang);
      const detail = `Letzte Terminal-Anfrage war ${originalHeader?.requestType || '?'}`;
      return { status: 'manual', ...found, detail, ...(printed && { receipt: linesOf(printed) }) };
    }
    const result = originalHeader?.overallResult ?? '';
    if (last === 'transaction' || result !== 'Success') {
      await clearNexiPending();
      const detail =
        last === 'ours' ? text('nexi_last_tx', { result }) : text('nexi_request_id_mismatch_never_arrived');
      return { status: 'failed', ...found, detail };
    }
    const { card, receipt } = await confirmedCharge(config, pending, asCard, lang);
    const { terminalRef, approvalCode, finalTotalCents } = card;
    nexiLog('RECOVERY RESULT', `success ref=${terminalRef} auth=${approvalCode} total=${finalTotalCents}`);
    return { status: 'success', ...found, card, receipt };
  } catch (error) {
    return { status: 'unknown', pending, detail: failureDetail(error) };
  }
}

/** Finds out what became of a credit without an answer. The marker of one that was carried out stays: see the refund gate. */
export async function nexiRecoverPendingRefund(config: NexiConfig, lang?: string): Promise<NexiRefundRecovery> {
  const pending = await getNexiPending();
  if (!pending || !nexiPendingIsRefund(pending)) return { status: 'none' };
  try {
    const { service } = await askLast(config, pending, 'RECOVERY Gutschrift', lang);
    const { originalHeader, success, overallResult } = service;
    if (!success) return refusedToTell(pending, overallResult);
    const found = { pending, originalHeader };
    const last = lastRequest(service, pending, config);
    if (last === 'other') {
      const detail = text('nexi_last_request_was', { type: originalHeader?.requestType || '?' });
      return { status: 'unclear', ...found, detail };
    }
    const result = originalHeader?.overallResult ?? '';
    if (last === 'ours' && result === 'Success') return { status: 'done', ...found };
    await clearNexiPending();
    const detail = last === 'ours' ? text('nexi_last_tx', { result }) : text('nexi_request_id_mismatch');
    return { status: 'not_done', ...found, detail };
  } catch (error) {
    return { status: 'unknown', pending, detail: failureDetail(error) };
  }
}
