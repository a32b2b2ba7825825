import { LETTERS_OF_437 } from '../codePage437.ts';
import type { RenderMark } from '../escposBuilder.ts';
import { specialRows } from './drawnRows.ts';
import { RowCollector, type Segment } from './rowCollector.ts';

const TAB = 9;
const LF = 10;
const ESC = 27;
const FS = 28;
const GS = 29;

/** `feed n` brings the paper on by so many lines of this height. */
const FEED_DOTS = 28;

/** Commands that change nothing on a drawn printout, by their second byte, with their whole length. */
const IGNORED: Record<number, Record<number, number>> = {
  [ESC]: { 116: 3, 82: 3, 45: 3, 77: 3, 51: 3, 32: 3, 50: 2 },
  [FS]: { 46: 2, 38: 2 },
  [GS]: { 66: 3, 76: 4, 87: 4 },
};

/**
 * Reads the commands of a printout back into what they show. Each function answers the length of the command, or 0 when
 * it is none that can be read.
 */
function readCommands(bytes: Uint8Array, page: RowCollector) {
  const { style } = page;
  const left = (at: number) => bytes.length - at;
  const number = (at: number) => (bytes[at] ?? 0) + 256 * (bytes[at + 1] ?? 0);

  function pass(at: number, length: number, aligned = false): number {
    page.pass(bytes.subarray(at, at + length), aligned);
    return length;
  }

  function barcodeLength(at: number): number {
    if ((bytes[at + 2] ?? 0) >= 65) return 4 + (bytes[at + 3] ?? 0);
    const end = bytes.indexOf(0, at + 3);
    return end < 0 ? left(at) : end + 1 - at;
  }

  function readEsc(at: number, isMarked: boolean): number {
    const value = bytes[at + 2] ?? 0;
    switch (bytes[at + 1]) {
      case 64: // initialise
        Object.assign(style, { bold: false, h: 1, w: 1, side: 0 });
        return pass(at, 2);
      case 97: // align
        style.side = (value & 3) % 3;
        return 3;
      case 69:
        style.bold = (value & 1) === 1;
        return 3;
      case 33: // enlarge
        Object.assign(style, { h: value & 16 ? 2 : 1, w: value & 32 ? 2 : 1 });
        return 3;
      case 100: // feed lines
        if (!isMarked) page.feed(value * FEED_DOTS);
        return 3;
      case 74: // feed dots
        if (!isMarked) page.feed(value);
        return 3;
      case 112: // open the drawer
        return pass(at, 5);
      case 66: // beep
        return pass(at, 4);
      default:
        return 0;
    }
  }

  function readGs(at: number): number {
    const value = bytes[at + 2] ?? 0;
    switch (bytes[at + 1]) {
      case 33: // enlarge
        Object.assign(style, { h: (value & 7) + 1, w: ((value >> 4) & 7) + 1 });
        return 3;
      case 86: // cut
        return pass(at, value === 65 || value === 66 ? 4 : 3);
      case 118: // image
        return left(at) < 8 ? 0 : pass(at, 8 + number(at + 4) * number(at + 6), true);
      case 40: // QR code
        return left(at) < 5 ? 0 : pass(at, 5 + number(at + 3), true);
      case 72: // how a barcode looks
      case 104:
      case 119:
      case 102:
        return pass(at, 3);
      case 107: // barcode
        return pass(at, barcodeLength(at), true);
      default:
        return 0;
    }
  }

  return (at: number, isMarked: boolean): number => {
    const ignored = IGNORED[bytes[at] ?? 0]?.[bytes[at + 1] ?? 0];
    if (ignored) return ignored;
    if (bytes[at] === ESC) return readEsc(at, isMarked);
    return bytes[at] === GS ? readGs(at) : 0;
  };
}

const letterOf = (byte: number): string => (byte < 128 ? String.fromCharCode(byte) : (LETTERS_OF_437.get(byte) ?? '?'));

/** A printout as rows to draw and commands to pass on; undefined when it holds a command that cannot be read. */
export function parseForRender(bytes: Uint8Array, marks: RenderMark[]): Segment[] | undefined {
  const page = new RowCollector();
  const readCommand = readCommands(bytes, page);
  const inOrder = marks.toSorted((one, other) => one.start - other.start);
  let nextMark = 0;
  let markEnd = 0;

  for (let at = 0; at < bytes.length; ) {
    for (let mark = inOrder[nextMark]; mark && mark.start <= at; mark = inOrder[++nextMark]) {
      if (mark.start !== at || mark.end <= mark.start) continue;
      page.add(specialRows(mark.payload));
      markEnd = mark.end;
    }
    const isMarked = at < markEnd;
    const byte = bytes[at] ?? 0;
    if (byte === ESC || byte === FS || byte === GS) {
      const length = readCommand(at, isMarked);
      if (length === 0) return undefined;
      at += length;
      continue;
    }
    at++;
    if (isMarked) continue;
    if (byte === LF) page.lineFeed();
    else if (byte === TAB) page.letter(' ');
    else if (byte >= 32) page.letter(letterOf(byte));
  }
  return page.finish();
}
