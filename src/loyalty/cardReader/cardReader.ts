import { after, type Stop } from '../../platform/clock.ts';
import { type PhoneNfc, phoneNfc } from '../../platform/modules/phoneNfc.ts';
import { briefly } from '../../platform/surely.ts';
import { AcrFailure, acrCancel, acrReadUid, acrStatus } from './acrReader.ts';
import { normalizeCardUid } from './cardUid.ts';

/*
 * Reads the number of a customer's card: at the reader on the USB port when there is one, else at the reader that is
 * built into the device. One read at a time.
 */

interface Details {
  cause?: unknown;
  /** Of "NFC_UNAVAILABLE": false while the reader is missing or switched off. */
  enabled?: boolean;
  /** Of "NFC_UNAVAILABLE": what the USB reader said. */
  detail?: string;
}

/** Why no card was read: "NFC_UNAVAILABLE", "NFC_BUSY", "NFC_TIMEOUT", "NFC_CANCELLED", "NFC_NO_UID", or the USB reader's own. */
export class CardReadFailure extends Error {
  readonly code: string;
  readonly enabled: boolean | undefined;
  readonly detail: string | undefined;

  constructor(code: string, message = code.toLowerCase(), { cause, enabled, detail }: Details = {}) {
    super(message, { cause });
    this.name = 'CardReadFailure';
    this.code = code;
    this.enabled = enabled;
    this.detail = detail;
  }
}

/** Nobody held a card to the reader, or nobody waits for it any more: there is nothing to say. */
export const isNoCard = (error: unknown): boolean =>
  error instanceof CardReadFailure && ['NFC_TIMEOUT', 'NFC_CANCELLED'].includes(error.code);

const FAILURE_KEYS: Readonly<Record<string, string>> = {
  NFC_UNAVAILABLE: 'cc_nfc_unavailable',
  NFC_BUSY: 'cc_nfc_busy',
};

/** The key of the text for a read that failed. */
export const readFailureKey = ({ code }: CardReadFailure): string => FAILURE_KEYS[code] ?? 'cc_nfc_timeout';

export interface ReaderState {
  supported: boolean;
  /** It can be used now. */
  enabled: boolean;
  /** "acr": attached by USB; "nfc": built into the device. */
  reader: 'acr' | 'nfc' | 'none';
  readerName?: string;
}

export const isUsable = (reader: ReaderState | null): boolean => !!reader?.supported && reader.enabled;

/** Whether cards can be read here. Never fails. */
export async function nfcAvailable(): Promise<ReaderState> {
  const { attached, name } = await acrStatus();
  if (attached) return { supported: true, enabled: true, reader: 'acr', readerName: name };
  const phone = phoneNfc();
  if (!phone?.isSupported()) return { supported: false, enabled: false, reader: 'none' };
  return { supported: true, enabled: phone.isEnabled(), reader: 'nfc' };
}

async function readAtUsb(timeoutMs: number): Promise<string> {
  try {
    return await acrReadUid(timeoutMs);
  } catch (error) {
    const { code, message } = error instanceof AcrFailure ? error : new AcrFailure('ACR_ERROR', 'acr_error');
    if (code === 'ACR_TIMEOUT' || code === 'ACR_CANCELLED')
      throw new CardReadFailure('NFC_TIMEOUT', 'nfc_cancelled', { cause: error });
    if (code === 'ACR_NO_PERMISSION' || code === 'ACR_NOT_ATTACHED')
      throw new CardReadFailure('NFC_UNAVAILABLE', undefined, { cause: error, enabled: false, detail: code });
    throw new CardReadFailure(code, message, { cause: error });
  }
}

let stopPhone: AbortController | undefined;

async function readAtPhone(phone: PhoneNfc | undefined, timeoutMs: number): Promise<string> {
  const controller = new AbortController();
  stopPhone = controller;
  let stopTimer: Stop = () => {};
  const tooLate = new Promise<never>((_resolve, reject) => {
    stopTimer = after(timeoutMs, () => reject(new CardReadFailure('NFC_TIMEOUT', 'nfc_cancelled')));
  });
  try {
    return normalizeCardUid(await Promise.race([phone?.readTag(controller.signal), tooLate]));
  } catch (error) {
    if (error instanceof CardReadFailure) throw error;
    if (!phone?.isSupported() || !phone.isEnabled())
      throw new CardReadFailure('NFC_UNAVAILABLE', undefined, { cause: error, enabled: false });
    throw new CardReadFailure('NFC_CANCELLED', undefined, { cause: error });
  } finally {
    stopTimer();
    controller.abort();
  }
}

/** The read that runs. */
let running: Promise<string> | null = null;
let cancels = 0;
/** Settles once the read that was given up has ended. */
let cancelled: Promise<unknown> | null = null;

/** The number of the card that is held to the reader. */
export async function readCardUid({ timeoutMs = 30_000 }: { timeoutMs?: number } = {}): Promise<string> {
  const cancelsBefore = cancels;
  // A read that was given up ends in a moment, and the next guest's card must not find the reader busy.
  if (cancelled) await briefly(cancelled);
  const state = await nfcAvailable();
  if (cancels !== cancelsBefore) throw new CardReadFailure('NFC_CANCELLED');
  if (!isUsable(state)) throw new CardReadFailure('NFC_UNAVAILABLE', undefined, { enabled: state.enabled });
  if (running) throw new CardReadFailure('NFC_BUSY');
  running = state.reader === 'acr' ? readAtUsb(timeoutMs) : readAtPhone(phoneNfc(), timeoutMs);
  try {
    const uid = await running;
    if (!uid) throw new CardReadFailure('NFC_NO_UID');
    return uid;
  } finally {
    running = null;
  }
}

/** Ends a running read, which then fails. Never fails itself. */
export async function cancelCardScan(): Promise<void> {
  cancels++;
  const forget = () => {
    cancelled = null;
  };
  cancelled = running?.then(forget, forget) ?? null;
  acrCancel();
  stopPhone?.abort();
}
