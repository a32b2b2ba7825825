import { joinBytes } from '../../platform/bytes.ts';

/*
 * Every message between register and terminal travels in a frame: its length in bytes, big-endian, and its text in UTF-8.
 */

const LENGTH_BYTES = 4;
const LONGEST_MESSAGE = 4194304;

export function frame(message: string): Uint8Array {
  const text = new TextEncoder().encode(message);
  const framed = new Uint8Array(LENGTH_BYTES + text.length);
  new DataView(framed.buffer).setUint32(0, text.length);
  framed.set(text, LENGTH_BYTES);
  return framed;
}

/** Reads the frames of one connection, in whatever pieces they arrive. */
export function makeFrameReader(
  onMessage: (message: string) => void,
  onError: (error: Error) => void,
): (chunk: Uint8Array | string) => void {
  let held: Uint8Array = new Uint8Array();
  return (chunk) => {
    held = joinBytes([held, typeof chunk === 'string' ? new TextEncoder().encode(chunk) : chunk]);
    while (held.length >= LENGTH_BYTES) {
      const length = new DataView(held.buffer, held.byteOffset).getUint32(0);
      if (length > LONGEST_MESSAGE) {
        held = new Uint8Array();
        onError(new Error(`OPI: unplausible Nachrichtenlänge ${length}`));
        return;
      }
      const end = LENGTH_BYTES + length;
      if (held.length < end) return;
      const message = new TextDecoder().decode(held.subarray(LENGTH_BYTES, end));
      held = held.slice(end);
      onMessage(message);
    }
  };
}
