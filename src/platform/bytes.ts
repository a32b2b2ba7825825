export function toBase64(bytes: Uint8Array): string {
  let text = '';
  // In pieces, since one call takes only so many arguments.
  for (let start = 0; start < bytes.length; start += 0x8000)
    text += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
  return btoa(text);
}

/** Throws when the text is no Base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const units = atob(text);
  const bytes = new Uint8Array(units.length);
  // Printed images are long, and going over a text with an iterator takes twenty times as long.
  for (let at = 0; at < units.length; at++) bytes[at] = units.charCodeAt(at);
  return bytes;
}

export function joinBytes(parts: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

const READ_AT_ONCE = 256 * 1024;

/**
 * What a blob says in UTF-8. A menu has megabytes, and room for them takes the browser longer than their reading: all go
 * through one small buffer.
 */
export async function textIn(blob: Blob): Promise<string> {
  const reader = blob.stream().getReader({ mode: 'byob' });
  const decoder = new TextDecoder();
  let text = '';
  let piece = await reader.read(new Uint8Array(READ_AT_ONCE));
  while (!piece.done) {
    text += decoder.decode(piece.value, { stream: true });
    piece = await reader.read(new Uint8Array(piece.value.buffer));
  }
  return text + decoder.decode();
}

const HEX_DIGITS = new TextEncoder().encode('0123456789abcdef');

/** Two digits a byte. Made as bytes, since a printed image gives a text of some hundred thousand digits. */
export function toHex(bytes: Uint8Array): string {
  const digits = new Uint8Array(2 * bytes.length);
  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at] ?? 0;
    digits[2 * at] = HEX_DIGITS[byte >> 4] ?? 0;
    digits[2 * at + 1] = HEX_DIGITS[byte & 15] ?? 0;
  }
  return new TextDecoder().decode(digits);
}
