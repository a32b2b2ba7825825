import { toBase64 } from '../platform/bytes.ts';
import { CODE_PAGE_437 } from './codePage437.ts';

/** Characters in a printed line. */
export const PRINT_COLUMNS = 42;

/** A text on the left and one that ends in the last column. Neither is cut: a row that is too long runs on. */
export const padColumns = (left: string, right: string, width = PRINT_COLUMNS): string =>
  left + ' '.repeat(Math.max(1, width - left.length - right.length)) + right;

export const sepLine = (character = '-', width = PRINT_COLUMNS): string => character.repeat(width);

/** What a marked segment of a printout shows, for printers that get it drawn instead of as text. */
export type RenderPayload =
  | { k: 'item'; name: string; price?: string; kitchen?: boolean }
  | { k: 'note'; text: string; kitchen?: boolean; bold?: boolean }
  | { k: 'grp'; text: string; kitchen?: boolean }
  | { k: 'opt'; text: string; price: string; kitchen?: boolean; flat?: boolean }
  | { k: 'bar'; label: string; no: string; xl?: boolean }
  | { k: 'frame'; label: string; value: string };

export interface RenderMark {
  /** Index of the segment's first byte. */
  start: number;
  /** One past its last byte. */
  end: number;
  payload: RenderPayload;
}

const LF = 10;
const ESC = 27;
const GS = 29;

const QUESTION_MARK = 63;
/** In the largest QR code, a seventh of which may be unreadable. */
const MOST_QR_BYTES = 2331;
const letterBytes = new Map(Object.entries(CODE_PAGE_437).map(([letter, byte]) => [letter.charCodeAt(0), byte]));

const marksOf = new WeakMap<Uint8Array, RenderMark[]>();

/** The marks that came with exactly this buffer; a copy of it has none. */
export const getRenderMarks = (buffer: Uint8Array): RenderMark[] => marksOf.get(buffer) ?? [];

const lowHigh = (value: number): [number, number] => [value & 0xff, (value >> 8) & 0xff];

/** Composes one printout as ESC/POS bytes. Every call but `toBuffer` and `toBase64` appends and can be chained. */
export class ESCPOSBuilder {
  private bytes = new Uint8Array(4096);
  private length = 0;
  private readonly marks: RenderMark[] = [];

  private reserve(count: number): void {
    if (this.length + count <= this.bytes.length) return;
    const larger = new Uint8Array(Math.max(this.bytes.length * 2, this.length + count));
    larger.set(this.bytes.subarray(0, this.length));
    this.bytes = larger;
  }

  private command(...bytes: number[]): this {
    return this.raw(bytes);
  }

  /** Marks whatever `fill` appends with what it shows. */
  special(payload: RenderPayload, fill: () => void): this {
    const start = this.length;
    fill();
    this.marks.push({ start, end: this.length, payload });
    return this;
  }

  /** Resets the printer and chooses code page 437. */
  init(): this {
    return this.command(ESC, 64, ESC, 116, 0);
  }

  align(side: 'left' | 'center' | 'right'): this {
    return this.command(ESC, 97, { left: 0, center: 1, right: 2 }[side]);
  }

  bold(on: boolean): this {
    return this.command(ESC, 69, on ? 1 : 0);
  }

  // The next three write the same byte of the printer: each replaces the others, and off ends them all. The byte also
  // ends bold letters, so `bold` comes after them.

  doubleHeight(on: boolean): this {
    return this.command(ESC, 33, on ? 16 : 0);
  }

  doubleWidth(on: boolean): this {
    return this.command(ESC, 33, on ? 32 : 0);
  }

  /** Double height and width. */
  large(on: boolean): this {
    return this.command(ESC, 33, on ? 48 : 0);
  }

  /** Enlarges characters 1 to 8 times. */
  size(width: number, height: number): this {
    const factor = (value: number) => Math.min(8, Math.max(1, Math.round(value))) - 1;
    return this.command(GS, 33, factor(width) * 16 + factor(height));
  }

  /** What code page 437 cannot print becomes "?". Control characters reach the printer. */
  text(text: string): this {
    this.reserve(text.length);
    for (let index = 0; index < text.length; index++) {
      const unit = text.charCodeAt(index);
      this.bytes[this.length++] = unit < 128 ? unit : (letterBytes.get(unit) ?? QUESTION_MARK);
    }
    return this;
  }

  line(text = ''): this {
    return this.text(text).command(LF);
  }

  separator(character = '-', count = PRINT_COLUMNS): this {
    return this.line(sepLine(character, count));
  }

  columns(left: string, right: string, width = PRINT_COLUMNS): this {
    return this.line(padColumns(left, right, width));
  }

  feed(lines = 1): this {
    return this.command(ESC, 100, lines);
  }

  cut(): this {
    return this.command(GS, 86, 0);
  }

  partialCut(): this {
    return this.command(GS, 86, 1);
  }

  /** Pulses the cash drawer at the printer: connector pin 2, 50 ms on, 500 ms off. */
  openDrawer(): this {
    return this.command(ESC, 112, 0, 25, 250);
  }

  beep(times = 1): this {
    return this.command(ESC, 66, times, 3);
  }

  /** One bit a dot, each row filled up to whole bytes. */
  rasterImage(width: number, height: number, image: ArrayLike<number>): this {
    return this.command(GS, 118, 48, 0, ...lowHigh(Math.ceil(width / 8)), ...lowHigh(height)).raw(image);
  }

  /** None for a text that no code can hold: the printer would print all of it as letters, metres of them. */
  qrCode(text: string, moduleSize = 6): this {
    const data = new TextEncoder().encode(text);
    if (data.length > MOST_QR_BYTES) return this;
    return this.command(GS, 40, 107, 4, 0, 49, 65, 50, 0)
      .command(GS, 40, 107, 3, 0, 49, 67, moduleSize)
      .command(GS, 40, 107, 3, 0, 49, 69, 49)
      .command(GS, 40, 107, ...lowHigh(data.length + 3), 49, 80, 48)
      .raw(data)
      .command(GS, 40, 107, 3, 0, 49, 81, 48);
  }

  /** CODE128 of at most 200 characters; an empty text prints nothing. */
  barcode(text: string): this {
    const units = Array.from({ length: Math.min(200, text.length) }, (_, index) => text.charCodeAt(index));
    if (units.length === 0) return this;
    const kept = units.map((unit) => (unit >= 32 && unit <= 126 ? unit : 32));
    return this.command(GS, 72, 2, GS, 104, 60, GS, 119, 2).command(GS, 107, 73, kept.length + 2, 123, 66, ...kept);
  }

  raw(bytes: ArrayLike<number>): this {
    this.reserve(bytes.length);
    this.bytes.set(bytes, this.length);
    this.length += bytes.length;
    return this;
  }

  toBuffer(): Uint8Array {
    const buffer = this.bytes.slice(0, this.length);
    if (this.marks.length > 0) marksOf.set(buffer, [...this.marks]);
    return buffer;
  }

  toBase64(): string {
    return toBase64(this.toBuffer());
  }
}
