/*
 * Turns a terminal's transaction result into the card details that the app works with. Fields that
 * the terminal left out get a substitute or null: a missing reference is made from the time and a
 * random code, a missing brand name is looked up by card id.
 */
import { now } from '../../platform/clock.ts';
import type { TimTransaction } from '../../platform/modules/worldlineTim.ts';
import type { CardDetails } from '../cardDetails.ts';
import { randomCode } from '../randomCode.ts';

const BRANDS: Record<string, string> = {
  '0001': 'visa',
  '0002': 'mastercard',
  '0003': 'amex',
  '0004': 'diners',
  '0005': 'jcb',
  '0006': 'cup',
  '0008': 'maestro',
  '0011': 'vpay',
  '0034': 'twint',
  '0107': 'postfinance',
  '0108': 'reka',
};

const LONGEST_BRAND = 40;

/** The terminal's own reference of a transaction. */
export const timReference = ({ sixTrxRefNum, acqTransRef, trmTransRef }: TimTransaction): string | null =>
  sixTrxRefNum || acqTransRef || trmTransRef || null;

export function extractTimCardDetails(result: TimTransaction): CardDetails {
  // Masking characters drop out: "XXXX 1234" leaves "1234". Fewer than four digits give null, not
  // a partial number.
  const digits = (result.accountNumber ?? '').replace(/\D/g, '');
  // A missing or unreadable time gives NaN, on which `toISOString` would throw; the present time
  // then steps in.
  const time = Date.parse(result.timeStamp ?? '');
  return {
    terminalRef: timReference(result) ?? `WL-${now()}-${randomCode()}`,
    approvalCode: result.authCode || null,
    cardBrand: result.brandName?.trim().slice(0, LONGEST_BRAND) || BRANDS[result.cardId ?? ''] || null,
    cardLast4: digits.length < 4 ? null : digits.slice(-4),
    cardholderName: result.cardholderName ?? null,
    capturedAt: new Date(Number.isNaN(time) ? now() : time).toISOString(),
    terminalProvider: 'worldline_tim',
  };
}
