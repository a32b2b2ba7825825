/*
 * Draws a label as an SVG picture with a viewBox of 400 by 240. A field with a code goes to
 * bwip-js, whose module widths become rectangles with the digits centred below. A field without
 * one becomes a text whose baseline lies four fifths of its height below its top.
 */
import bwipjs from 'bwip-js/node';
import { type Html, html } from '../html.ts';
import type { PrintedLabel } from './labelPrinter.ts';

type Field = PrintedLabel['fields'][number];

/** Dark and light modules in turn, two dots each, with their digits below. */
function barcode({ left, top, height, text, code = 'ean13' }: Field): Html {
  const [drawn] = bwipjs.raw({ bcid: code, text });
  const widths = drawn && 'sbs' in drawn ? drawn.sbs.map((modules) => modules * 2) : [];
  const width = widths.reduce((sum, each) => sum + each, 0);
  let x = left;
  // Widths at even places are dark bars, those at odd places are gaps. A gap draws nothing but
  // still has to move x on, or the bars behind it would close up.
  const bars = widths.map((bar, at) => {
    x += bar;
    return at % 2 ? '' : html`<rect x="${x - bar}" y="${top}" width="${bar}" height="${height}"/>`;
  });
  return html`${bars}<text x="${left + width / 2}" y="${top + height + 20}" font-size="20" text-anchor="middle">${text}</text>`;
}

export const labelPicture = ({ fields }: PrintedLabel): Html =>
  html`<svg viewBox="0 0 400 240" width="300" font-family="sans-serif" style="margin: 12px 12px 0 0; background: #fff; border-radius: 6px; box-shadow: 0 4px 14px #0005">${fields.map(
    (field) =>
      field.code
        ? barcode(field)
        : html`<text x="${field.left}" y="${field.top + field.height * 0.8}" font-size="${field.height}" textLength="${Math.round(field.text.length * field.height * 0.47)}" lengthAdjust="spacingAndGlyphs">${field.text}</text>`,
  )}</svg>`;
