/** Why no card was read: "NFC_UNAVAILABLE", "NFC_BUSY", "NFC_TIMEOUT", "NFC_CANCELLED", "NFC_NO_UID". */
export class CardReadFailure extends Error {
  readonly code: string;

  constructor(code: string) {
    super(code.toLowerCase());
    this.name = 'CardReadFailure';
    this.code = code;
  }
}

export interface ReaderState {
  supported: boolean;
  /** It can be used now. */
  enabled: boolean;
  /** "acr": attached by USB; "nfc": built into the device. */
  reader: 'acr' | 'nfc' | 'none';
  readerName?: string;
}

/** The number of a card as the service knows it: its hexadecimal digits in capitals. */
export const normalizeCardUid = (text: string | null | undefined): string =>
  (text ?? '').replace(/[^0-9a-f]/gi, '').toUpperCase();

/** The shortest number that a card has. */
export const SHORTEST_UID = 8;

/** Whether cards can be read here. Never fails. No reader is known yet. */
export async function nfcAvailable(): Promise<ReaderState> {
  return { supported: false, enabled: false, reader: 'none' };
}

/** The number of the card that is held to the reader. */
export async function readCardUid(_options?: { timeoutMs?: number }): Promise<string> {
  throw new CardReadFailure('NFC_UNAVAILABLE');
}

/** Ends a running read, which then fails. Never fails itself. */
export async function cancelCardScan(): Promise<void> {}
