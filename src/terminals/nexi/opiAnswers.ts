/*
 * Turns the XML of a final answer, and the lines collected during its exchange, into plain
 * results. Card answers and service answers are read separately, yet a repeated message goes
 * through both parsers, so neither may change what it is given. Values are looked up by name in
 * the text, and a missing one gets a default or stays out of the result instead of raising an
 * error. Receipt lists are handed on from the collector without copying, so lines that reach it
 * later show up in the result too.
 */
import { now } from '../../platform/clock.ts';
import type { CardDetails } from '../cardDetails.ts';
import type { ExchangeCollector } from './deviceRequests.ts';
import type { OpiRequest } from './opiRequests.ts';
import { attributeOf, elementText, readCents, startTag } from './opiText.ts';

/** What an exchange yields. */
export interface OpiAnswer {
  xml: string;
  ctx: ExchangeCollector;
}

/**
 * `approved` is stricter than `overallResult`: an answer can say "Success" and still not be
 * approved, and then it has neither `card` nor `declineInfo`.
 */
export interface NexiCardResult {
  approved: boolean;
  /** "Success", "Aborted", "TimedOut", "Loggedout", "PrintLastTicket", "DeviceUnavailable"; anything else is a refusal. */
  overallResult: string;
  requestId: string;
  requestType: string;
  declineInfo?: string;
  /**
   * Absent when the answer has no `TotalAmount` that reads as a number; it is never filled with
   * the requested amount.
   */
  finalTotalCents?: number;
  merchantReceipt: string[];
  cardholderReceipt: string[];
  displayLines: string[];
  rawRequest: string;
  rawResponse: string;
  /** Only of an approved charge. */
  card?: CardDetails;
}

/** The request that an answer is about, where it repeats that of another. */
export interface OriginalHeader {
  /**
   * Attributes that the header lacks are empty strings here, so an empty `overallResult` also
   * differs from "Success".
   */
  requestId: string;
  requestType: string;
  overallResult: string;
  workstationId: string;
}

export interface NexiServiceResult {
  success: boolean;
  overallResult: string;
  requestId: string;
  requestType: string;
  originalHeader?: OriginalHeader;
  status?: Record<string, string>;
  receipts: string[][];
  rawResponse: string;
}

/** The first word that a circuit's name contains decides. */
const BRANDS: readonly [brand: string, ...words: string[]][] = [
  ['mastercard', 'ECMC', 'MASTER'],
  ['maestro', 'MAESTRO'],
  ['vpay', 'VPAY', 'V PAY'],
  ['visa', 'VISA'],
  ['twint', 'TWINT'],
  ['amex', 'AMEX', 'AMERICAN'],
  ['diners', 'DINERS'],
  ['jcb', 'JCB'],
  ['postfinance', 'POSTFINANCE', 'POSTCARD'],
  ['unionpay', 'CUP', 'UNIONPAY'],
  ['boncard', 'BONCARD'],
  ['alipay', 'ALIPAY'],
];

/**
 * The order of `BRANDS` matters: "Visa V PAY" is vpay because that row stands before visa. An
 * unlisted circuit keeps its own name in lower case, as "Reka" becomes "reka", and an empty one is
 * "card".
 */
export function brandFromCardCircuit(circuit: string): string {
  const name = circuit.toUpperCase();
  if (!name) return 'card';
  return BRANDS.find(([, ...words]) => words.some((word) => name.includes(word)))?.[0] ?? circuit.toLowerCase();
}

/** The last four digits of a card number, however it is masked. */
export const lastFourOf = (number: string): string => number.replace(/\D/g, '').slice(-4);

/**
 * A timestamp that is missing or cannot be parsed gives way to the register's clock. The result is
 * in UTC: 10:00 at +01:00 becomes 09:00Z.
 */
function capturedAt(timestamp: string): string {
  const time = Date.parse(timestamp);
  return new Date(Number.isNaN(time) ? now() : time).toISOString();
}

/** What the terminal charged beyond the request, as a tip typed there. */
export const tipBeyond = (requestedCents: number, finalCents: number | undefined): number =>
  Math.max(0, (finalCents ?? 0) - requestedCents);

/** Reads the final answer to a card request over this amount. */
export function parseCardResponse(
  { id, xml: rawRequest }: OpiRequest,
  { xml, ctx }: OpiAnswer,
  requestedTotalCents: number,
): NexiCardResult {
  // An answer without a result counts as failed, so silence never passes for a charge.
  const overallResult = attributeOf(xml, 'OverallResult') ?? 'Failure';
  const authorisation = startTag(xml, 'Authorisation') ?? '';
  const diagnosis = startTag(xml, 'Diagnosis') ?? '';
  const terminal = startTag(xml, 'Terminal') ?? '';
  const approvalCode = attributeOf(authorisation, 'ApprovalCode') ?? '';
  const reference = attributeOf(authorisation, 'TrxReferenceNumber') ?? '';
  // The diagnosis goes first for each reason separately, so one reason may come from there and the
  // other from the authorisation.
  const reason = (name: string) => attributeOf(diagnosis, name) ?? attributeOf(authorisation, name);
  const finalTotalCents = readCents(elementText(xml, 'TotalAmount'));
  // Success alone is not enough: without an approval code or a reference nothing would identify
  // the charge later. Empty attributes count as missing.
  const approved = overallResult === 'Success' && !!(approvalCode || reference);
  const { merchantReceipt, cardholderReceipt, displayLines } = ctx;
  const result: NexiCardResult = {
    approved,
    overallResult,
    requestId: id,
    requestType: attributeOf(xml, 'RequestType') ?? '',
    ...(finalTotalCents !== undefined && { finalTotalCents }),
    merchantReceipt,
    cardholderReceipt,
    displayLines,
    rawRequest,
    rawResponse: xml,
  };
  // Gives for example "Failure host=05 terminal=7"; a reason that is missing or empty is left out.
  if (overallResult !== 'Success') {
    const host = reason('HostDeclineReason');
    const device = reason('TerminalDeclineReason');
    result.declineInfo = overallResult + (host ? ` host=${host}` : '') + (device ? ` terminal=${device}` : '');
  }
  if (!approved) return result;

  const cardCircuit = attributeOf(authorisation, 'CardCircuit') ?? '';
  const stan = attributeOf(terminal, 'STAN');
  const terminalId = attributeOf(terminal, 'TerminalID');
  // The transaction reference is preferred as `terminalRef`, with the approval code in its place
  // where there is none. With 250 requested and 300 charged, `terminalTipExtraCents` is 50;
  // without a readable total it is 0.
  result.card = {
    terminalRef: reference || approvalCode,
    approvalCode,
    cardBrand: brandFromCardCircuit(cardCircuit),
    cardLast4: lastFourOf(attributeOf(authorisation, 'MaskedCardNumber') ?? elementText(xml, 'CardPAN') ?? ''),
    capturedAt: capturedAt(attributeOf(authorisation, 'TimeStamp') ?? ''),
    terminalProvider: 'nexi',
    cardCircuit,
    ...(stan !== undefined && { stan }),
    ...(terminalId !== undefined && { terminalId }),
    ...(finalTotalCents !== undefined && { finalTotalCents }),
    requestedTotalCents,
    terminalTipExtraCents: tipBeyond(requestedTotalCents, finalTotalCents),
    merchantReceipt,
    cardholderReceipt,
  };
  return result;
}

function originalHeaderOf(xml: string): OriginalHeader | undefined {
  // Reading only inside this start tag keeps the original request's result apart from that of the
  // answer around it.
  const header = startTag(xml, 'OriginalHeader');
  if (!header) return undefined;
  const value = (name: string) => attributeOf(header, name) ?? '';
  return {
    requestId: value('RequestID'),
    requestType: value('RequestType'),
    overallResult: value('OverallResult'),
    workstationId: value('WorkstationID'),
  };
}

function statusOf(xml: string): Record<string, string> | undefined {
  const inside = /<OverallStatus>([\s\S]*?)<\/OverallStatus>/.exec(xml)?.[1];
  if (inside === undefined) return undefined;
  // Takes just elements without attributes or children; the back reference demands the matching
  // end tag. A name that occurs twice ends up as one entry, with the first text.
  const names = [...inside.matchAll(/<([A-Za-z0-9]+)>[^<]*<\/\1>/g)].map(([, name = '']) => name);
  return Object.fromEntries(names.map((name) => [name, elementText(inside, name) ?? '']));
}

/**
 * Success rests on `OverallResult` alone, as services bring no approval code. A receipt list that
 * is empty at this moment is dropped, so `receipts` has zero to two entries.
 */
export function parseServiceResponse({ id }: OpiRequest, { xml, ctx }: OpiAnswer): NexiServiceResult {
  const overallResult = attributeOf(xml, 'OverallResult') ?? 'Failure';
  const originalHeader = originalHeaderOf(xml);
  const status = statusOf(xml);
  return {
    success: overallResult === 'Success',
    overallResult,
    requestId: id,
    requestType: attributeOf(xml, 'RequestType') ?? '',
    ...(originalHeader && { originalHeader }),
    ...(status && { status }),
    receipts: [ctx.merchantReceipt, ctx.cardholderReceipt].filter(({ length }) => length),
    rawResponse: xml,
  };
}
