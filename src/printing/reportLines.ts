import { CODE_PAGE_437 } from './codePage437.ts';
import type { ESCPOSBuilder } from './escposBuilder.ts';

/** One line of a report, before anybody knows whether it goes to paper or to the screen, and how wide that is. */
export type ReportLine =
  | { kind: 'center'; text: string; bold?: boolean }
  /** "large" is double width and height, "tall" double height alone. */
  | { kind: 'headline'; text: string; size: 'large' | 'tall' }
  | { kind: 'title'; text: string }
  | { kind: 'text'; text: string }
  | { kind: 'columns'; left: string; right: string }
  | { kind: 'separator'; char: string }
  | { kind: 'blank' };

const REPLACEMENTS: Record<string, string> = {
  A: 'ÀÁÂÃÅ',
  a: 'ãå',
  E: 'ÈÊË',
  I: 'ÌÍÎÏİ',
  i: 'íı',
  O: 'ÒÓÔÕØ',
  o: 'óõø°',
  U: 'ÙÚÛ',
  L: 'Ł',
  l: 'ł',
  N: 'Ñ',
  n: 'ñ',
  S: 'ŞŠ',
  s: 'şš',
  G: 'Ğ',
  g: 'ğ',
  C: 'ČĆ',
  c: 'čć',
  Z: 'Ž',
  z: 'ž',
  D: 'Đ',
  d: 'đ',
  Y: 'Ý',
  y: 'ÿý',
  OE: 'Œ',
  oe: 'œ',
  AE: 'Æ',
  ae: 'æ',
  '"': '«»„“”',
  "'": '‘’‚',
  '-': '–—−·•',
  '...': '…',
  ' ': '\u00a0\u202f\u2009',
};
const replacementOf = new Map(
  Object.entries(REPLACEMENTS).flatMap(([replacement, characters]) =>
    [...characters].map((character) => [character, replacement] as const),
  ),
);

function printableUnit(unit: string): string {
  if (unit < ' ') return ' ';
  if (unit < '\u0080' || Object.hasOwn(CODE_PAGE_437, unit)) return unit;
  return replacementOf.get(unit) ?? '?';
}

const EMOJI = String.raw`(?:\p{RI}|\p{Extended_Pictographic}|[\p{Emoji_Modifier}\u200d\u20e3\ufe0f])+`;
/** With the blank that would be left over. */
const emoji = new RegExp(`^(?:${EMOJI} ?)+| ?${EMOJI}(?=[ ,.!?]|$)|${EMOJI}`, 'gu');

/**
 * A text in one line as every receipt printer can print it: one character, one column. What was copied from elsewhere may
 * have its accents apart from their letters, and hidden characters around a number.
 */
export const toPrintable = (value: string | number | null | undefined): string =>
  String(value ?? '')
    .normalize()
    .replace(/\p{Bidi_Control}/gu, '')
    .replace(/[\r\n\t]+/g, ' ')
    .replace(emoji, '')
    .replace(/[^ -~]/g, printableUnit);

/** Cuts to at most this many characters; a cut text ends in a full stop. */
export function truncate(text: string, max: number): string {
  if (max <= 0) return '';
  if (text.length <= max) return text;
  return max === 1 ? text.charAt(0) : `${text.slice(0, max - 1).trimEnd()}.`;
}

const MIN_WIDTH = 8;
const MIN_LEFT_WIDTH = 6;
const usableWidth = (width: number): number => Math.max(MIN_WIDTH, Math.floor(width));

/** A label and its value in one line of exactly this width, or in two when the value leaves the label no room. */
export function fitColumns(left: string, right: string, width: number): string[] {
  const columns = usableWidth(width);
  const label = toPrintable(left);
  const value = truncate(toPrintable(right), columns);
  const room = columns - value.length - 1;
  if (label.length > room && room < MIN_LEFT_WIDTH) return [truncate(label, columns), value.padStart(columns)];
  return [truncate(label, room).padEnd(columns - value.length) + value];
}

/** Breaks a text at blanks, and words longer than a line within; never an empty list. */
export function breakText(text: string, columns: number): string[] {
  if (text.length <= columns) return [text];
  const lines: string[] = [];
  let line = '';
  for (const whole of text.split(' ').filter(Boolean)) {
    let word = whole;
    while (word.length > columns) {
      if (line) lines.push(line);
      line = '';
      lines.push(word.slice(0, columns));
      word = word.slice(columns);
    }
    if (line && line.length + 1 + word.length > columns) {
      lines.push(line);
      line = '';
    }
    line = line ? `${line} ${word}` : word;
  }
  if (line || lines.length === 0) lines.push(line);
  return lines;
}

/** The same for any text, as every receipt printer can print it. */
export const wrapText = (text: string, width: number): string[] => breakText(toPrintable(text), usableWidth(width));

/** The lines of text that a report line becomes; a large headline has half the columns. */
function textsOf(line: ReportLine, columns: number): string[] {
  switch (line.kind) {
    case 'headline':
      return wrapText(line.text, line.size === 'large' ? columns / 2 : columns);
    case 'center':
    case 'title':
    case 'text':
      return wrapText(line.text, columns);
    case 'columns':
      return fitColumns(line.left, line.right, columns);
    case 'separator':
      return [line.char.repeat(columns)];
    case 'blank':
      return [''];
    default:
      return [];
  }
}

/** Writes the lines alone; initialising, feeding and cutting is the caller's. */
export function renderLinesToPrinter(builder: ESCPOSBuilder, lines: ReportLine[], width: number): void {
  const columns = usableWidth(width);
  builder.align('left');
  for (const line of lines) {
    const write = () => {
      for (const text of textsOf(line, columns)) builder.line(text);
    };
    if (line.kind === 'headline') {
      const enlarge = (on: boolean) => (line.size === 'large' ? builder.large(on) : builder.doubleHeight(on));
      builder.align('center');
      enlarge(true).bold(true);
      write();
      enlarge(false).bold(false).align('left');
    } else if (line.kind === 'center') {
      builder.align('center');
      if (line.bold) builder.bold(true);
      write();
      if (line.bold) builder.bold(false);
      builder.align('left');
    } else if (line.kind === 'title') {
      builder.bold(true);
      write();
      builder.bold(false);
    } else write();
  }
}

/** The same report as plain text. */
export function renderLinesToText(lines: ReportLine[], width: number): string[] {
  const columns = usableWidth(width);
  const center = (text: string) => ' '.repeat(Math.max(0, Math.floor((columns - text.length) / 2))) + text;
  return lines.flatMap((line) => {
    const texts = textsOf(line, columns);
    return line.kind === 'headline' || line.kind === 'center' ? texts.map(center) : texts;
  });
}
