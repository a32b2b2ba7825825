/*
 * What a voice modem on the telephone line reports, line by line: answers to commands, "RING", and who calls. The caller
 * comes as the exchange's own message in hexadecimal text, with one number (SDMF) or several parameters (MDMF), or as
 * "NMBR = 0794123308". Depending on the country code the modem listens for one of two ways of sending it.
 */

/** Country code with which the modem expects caller ID in Bell 202 signalling. */
export const GCI_BELL = 'B5';
/** The same for ETSI V.23. */
export const GCI_ETSI = 'A6';

export type ModemMode = 'auto' | 'bell' | 'etsi';

export interface CallerIdResult {
  /** Only digits and "+"; empty when withheld. */
  number: string;
  /** It is kept back, not known, or cannot be read. */
  withheld: boolean;
  dateTime?: string;
  name?: string;
}

export type ModemLine =
  { kind: 'ring' | 'ok' | 'error' } | { kind: 'cid'; cid: CallerIdResult } | { kind: 'other'; text: string };

const ANSWERS: Readonly<Record<string, ModemLine>> = {
  RING: { kind: 'ring' },
  OK: { kind: 'ok' },
  ERROR: { kind: 'error' },
};

const MDMF = 0x80;
const SDMF = 0x04;
const DATE_LENGTH = 8;
/** The kinds of an MDMF parameter that count. */
const DATE_TIME = 1;
const NUMBER = 2;
const NAME = 7;

/** "O" (out of area) and "P" (private) stand where a number or name is missing. */
const isMissing = (value: string): boolean => value === 'O' || value === 'P';

const readNumber = (value: string): CallerIdResult =>
  isMissing(value) || !/\d{3}/.test(value)
    ? { number: '', withheld: true }
    : { number: value.replace(/[^\d+]/g, ''), withheld: false };

const textIn = (bytes: readonly number[]): string =>
  String.fromCharCode(...bytes)
    .replace(/[^\x20-\x7e]/g, '')
    .trim();

function readSdmf(message: readonly number[]): CallerIdResult | null {
  if (message.length <= DATE_LENGTH) return null;
  return { ...readNumber(textIn(message.slice(DATE_LENGTH))), dateTime: textIn(message.slice(0, DATE_LENGTH)) };
}

function readMdmf(message: readonly number[]): CallerIdResult | null {
  let result: CallerIdResult = { number: '', withheld: true };
  let rest = message;
  while (rest.length >= 2) {
    const [type, length = 0, ...following] = rest;
    if (following.length < length) return null;
    const text = textIn(following.slice(0, length));
    if (type === DATE_TIME) result.dateTime = text;
    if (type === NUMBER) result = { ...result, ...readNumber(text) };
    if (type === NAME && text && !isMissing(text)) result.name = text;
    rest = following.slice(length);
  }
  return result;
}

/** The caller in a message of the exchange; null when the text is none, or was garbled on the line. */
export function parseCidHex(text: string): CallerIdResult | null {
  const digits = text.replace(/\s/g, '').toUpperCase();
  if (digits.length < 8 || !/^([0-9A-F]{2})+$/.test(digits)) return null;
  const bytes = Array.from({ length: digits.length / 2 }, (_, at) =>
    Number.parseInt(digits.slice(2 * at, 2 * at + 2), 16),
  );
  const [type, length = 0] = bytes;
  const isWhole = bytes.length === length + 3 && bytes.reduce((sum, byte) => sum + byte, 0) % 256 === 0;
  if (!isWhole) return null;
  const message = bytes.slice(2, -1);
  if (type === MDMF) return readMdmf(message);
  return type === SDMF ? readSdmf(message) : null;
}

export function classifyModemLine(line: string): ModemLine {
  const text = line.trim();
  const answer = Object.hasOwn(ANSWERS, text.toUpperCase()) ? ANSWERS[text.toUpperCase()] : undefined;
  if (answer) return answer;
  const cid = parseCidHex(text);
  if (cid) return { kind: 'cid', cid };
  const number = /^NMBR\s*=\s*(.+)$/i.exec(text)?.[1];
  return number ? { kind: 'cid', cid: readNumber(number.trim()) } : { kind: 'other', text };
}

export interface MethodState {
  mode: ModemMode;
  /** The country code that the modem runs with. */
  gci: string | null;
  /** Automatic mode has found the code that suits the line. */
  learned: boolean;
}

/** What to make of a call that is over: try the other way of sending, or keep the one that brought the caller. */
export function decideAfterCall(
  { mode, gci, learned }: MethodState,
  { rings, cid }: { rings: number; cid: boolean },
): { switchTo: string | null; learn: boolean } {
  const isSearching = mode === 'auto' && !learned;
  if (cid) return { switchTo: null, learn: isSearching };
  // The caller comes after the first ring: who hangs up before it proves nothing.
  if (!isSearching || rings < 2) return { switchTo: null, learn: false };
  return { switchTo: gci === GCI_BELL ? GCI_ETSI : GCI_BELL, learn: false };
}

/** The country code to set the modem up with. */
export function gciForMode(mode: ModemMode, learned: string | null): string {
  if (mode === 'bell') return GCI_BELL;
  return mode === 'etsi' || learned === GCI_ETSI ? GCI_ETSI : GCI_BELL;
}
