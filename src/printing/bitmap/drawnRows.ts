import { PRINT_COLUMNS, type RenderPayload } from '../escposBuilder.ts';

/*
 * What a printout is made of when the register draws it: rows from top to bottom, all measures in dots of the print head.
 */

export const RENDER_WIDTH = 576;

/** Heights of letters. */
export const SIZES = {
  normal: 24,
  double: 36,
  large: 46,
  item: 33,
  content: 29,
  kitchenItem: 42,
  kitchenContent: 35,
  bar: 70,
  barXl: 92,
  barLabel: 27,
  frame: 88,
  frameLabel: 32,
};

export type Side = 'left' | 'center' | 'right';

/** A piece of a line; its columns on a text printer go from `x` to `ex`. */
export interface Token {
  s: string;
  x: number;
  ex: number;
}

export type DrawnRow =
  | { t: 'text'; align: Side; size: number; bold: boolean; tokens: Token[] }
  | { t: 'runs'; align: Side; runs: { s: string; size: number; bold: boolean }[] }
  | { t: 'rule'; style: 'dash' | 'solid' }
  | { t: 'blank'; h: number }
  | { t: 'cols'; left: string; right: string; size: number; bold: boolean; indent: number }
  | { t: 'bar'; label: string; no: string; size: number; labelSize: number }
  | { t: 'frame'; label: string; value: string; size: number; labelSize: number };

const INDENT = 22;
/** Of options below the name of their group. */
const DEEP_INDENT = 48;

/** The height of letters that a text printer would enlarge by these factors. */
export function sizeFor(height: number, width: number): number {
  if (height >= 3) return Math.round(22 * height);
  if (height === 2) return width === 2 ? SIZES.large : SIZES.double;
  return width === 2 ? 30 : SIZES.normal;
}

/** The line's pieces, which stand two or more blanks apart, each where a text printer has it. */
export function tokenize(text: string, width: number): Token[] {
  const dots = (column: number) => Math.round((column * width * RENDER_WIDTH) / PRINT_COLUMNS);
  return Array.from(text.matchAll(/[^ ]+(?: [^ ]+)*/g), ({ 0: s, index }) => ({
    s,
    x: dots(index),
    ex: Math.min(RENDER_WIDTH, dots(index + s.length)),
  }));
}

/** How a marked part of a printout is drawn, in place of its text. */
export function specialRows(payload: RenderPayload): DrawnRow[] {
  const kitchen = 'kitchen' in payload && payload.kitchen;
  const size = kitchen ? SIZES.kitchenContent : SIZES.content;
  switch (payload.k) {
    case 'bar': {
      const { label, no, xl } = payload;
      return [{ t: 'bar', label, no, size: xl ? SIZES.barXl : SIZES.bar, labelSize: SIZES.barLabel }];
    }
    case 'frame': {
      const { label, value } = payload;
      return [{ t: 'frame', label, value, size: SIZES.frame, labelSize: SIZES.frameLabel }];
    }
    case 'item': {
      const { name, price = '' } = payload;
      const itemSize = kitchen ? SIZES.kitchenItem : SIZES.item;
      return [{ t: 'cols', left: name, right: price, size: itemSize, bold: true, indent: 0 }];
    }
    case 'grp':
      return [{ t: 'cols', left: payload.text, right: '', size, bold: true, indent: INDENT }];
    case 'opt': {
      const { text, price, flat } = payload;
      const indent = flat ? INDENT : DEEP_INDENT;
      return [{ t: 'cols', left: text, right: price || '', size, bold: false, indent }];
    }
    case 'note':
      return [{ t: 'cols', left: payload.text, right: '', size, bold: payload.bold ?? false, indent: INDENT }];
    default:
      return [];
  }
}
