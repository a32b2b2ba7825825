import { joinBytes } from '../platform/bytes.ts';

const ESC = 27;
const GS = 29;

/** FS . and ESC R 0: single-byte characters, and the American set where countries differ. */
const SINGLE_BYTE_CHARACTERS = Uint8Array.of(28, 46, ESC, 82, 0);

/** Whole length of the commands that the register's printouts use, by their second byte. */
const ESC_LENGTHS: Record<number, number> = { 116: 3, 97: 3, 69: 3, 33: 3, 100: 3, 112: 5, 66: 4 };
const GS_LENGTHS: Record<number, number> = { 86: 3, 72: 3, 104: 3, 119: 3, 102: 3 };

/** Length of the command at this place, or 0 when it is unknown or cut off. The data of a block may run past the end. */
function commandLength(bytes: Uint8Array, at: number): number {
  const byte = (index: number) => bytes[at + index] ?? 0;
  const left = bytes.length - at;
  const whole = (length = 0) => (length <= left ? length : 0);
  const block = (header: number, data: number) => whole(header) && header + data;
  if (byte(0) === ESC) return whole(ESC_LENGTHS[byte(1)]);
  if (byte(1) === 118) return block(8, (byte(4) + 256 * byte(5)) * (byte(6) + 256 * byte(7)));
  if (byte(1) === 40) return block(5, byte(3) + 256 * byte(4));
  if (byte(1) === 107 && byte(2) >= 65) return block(4, byte(3));
  return whole(GS_LENGTHS[byte(1)]);
}

/**
 * The built-in iMin printer starts in double-byte mode, where accented letters come out as Chinese characters. Adds the
 * commands against it after every initialise. What follows a command unknown here stays as it is.
 */
export function injectBuiltinCharsetInit(bytes: Uint8Array): Uint8Array {
  const parts: Uint8Array[] = [];
  let copied = 0;
  for (let at = 0; at < bytes.length; ) {
    if (bytes[at] === ESC && bytes[at + 1] === 64) {
      at += 2;
      parts.push(bytes.subarray(copied, at), SINGLE_BYTE_CHARACTERS);
      copied = at;
    } else if (bytes[at] === ESC || bytes[at] === GS) {
      const length = commandLength(bytes, at);
      if (length === 0) break;
      at += length;
    } else at++;
  }
  parts.push(bytes.subarray(copied));
  return joinBytes(parts);
}
