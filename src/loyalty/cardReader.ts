/** Why no card was read: "NFC_UNAVAILABLE", "NFC_BUSY", "NFC_TIMEOUT", "NFC_CANCELLED", "NFC_NO_UID". */
export class CardReadFailure extends Error {
  readonly code: string;

  constructor(code: string) {
    super(code.toLowerCase());
    this.name = 'CardReadFailure';
    this.code = code;
  }
}

/** The UID of the card that is held to the reader, in capital hexadecimal digits. No reader is known yet. */
export async function readCardUid(_options?: { timeoutMs?: number }): Promise<string> {
  throw new CardReadFailure('NFC_UNAVAILABLE');
}
