/*
 * Draws the parts of a receipt as canvases on which one pixel is one dot of the printer. Ink is
 * opaque black and the ground stays transparent, so that the caller can place the pieces and
 * colour them afterwards. Letters are first drawn at their plain size, freed of grey, and then
 * enlarged by drawLine, which also sets the text under a barcode.
 */
import { createRequire } from 'node:module';
import { type Canvas, createCanvas, GlobalFonts } from '@napi-rs/canvas';
import bwipjs from 'bwip-js/node';
import { COLUMNS, type Run } from './paper.ts';

/** The print head reaches 72 mm of the paper, at 8 dots a millimetre. */
export const PRINT_WIDTH = 576;
const COLUMN_WIDTH = PRINT_WIDTH / COLUMNS;
const LETTER_HEIGHT = 24;

interface Barcode {
  text: string;
  height: number;
  moduleWidth: number;
  withText: boolean;
}

const font = createRequire(import.meta.url).resolve('@fontsource/commit-mono/files/commit-mono-latin-500-normal.woff2');

/** A print head knows no grey. */
function withoutGrey(canvas: Canvas): Canvas {
  const context = canvas.getContext('2d');
  const image = context.getImageData(0, 0, canvas.width, canvas.height);
  // Looks at the fourth byte of each pixel, its opacity: above 100 becomes full ink, the rest
  // none. This gives the smoothed edges of the letters hard steps.
  for (let at = 3; at < image.data.length; at += 4) image.data[at] = (image.data[at] ?? 0) > 100 ? 255 : 0;
  context.putImageData(image, 0, 0);
  return canvas;
}

function drawLetters({ text, bold }: Run): Canvas {
  // The first letters register the font, and later calls find it by its name.
  if (!GlobalFonts.has('Printer')) GlobalFonts.registerFromPath(font, 'Printer');
  const canvas = createCanvas(Math.ceil(text.length * COLUMN_WIDTH), LETTER_HEIGHT);
  const context = canvas.getContext('2d');
  context.font = '21px Printer';
  // Makes a digit exactly one column wide, whatever width the font gives it.
  const stretch = COLUMN_WIDTH / context.measureText('0').width;
  context.scale(stretch, 1);
  // The scale multiplies positions too, so they are divided by it beforehand. Bold prints each
  // letter twice, one dot apart.
  for (const [column, letter] of [...text].entries())
    for (const shift of bold ? [0, 1] : [0]) context.fillText(letter, (column * COLUMN_WIDTH + shift) / stretch, 18);
  return withoutGrey(canvas);
}

/** One line of letters; small ones stand on the same ground as large ones. */
export function drawLine(runs: Run[]): Canvas {
  // Five letters at double width take 10 columns. At least one run is needed, because the maximum
  // of none is no usable height.
  const columns = runs.reduce((sum, { text, width }) => sum + text.length * width, 0);
  const height = Math.max(...runs.map((run) => run.height)) * LETTER_HEIGHT;
  const canvas = createCanvas(Math.max(1, Math.round(columns * COLUMN_WIDTH)), height);
  const context = canvas.getContext('2d');
  // Smoothing would bring grey back when the letters are enlarged.
  context.imageSmoothingEnabled = false;
  let left = 0;
  for (const run of runs) {
    const letters = drawLetters(run);
    const size = { width: letters.width * run.width, height: LETTER_HEIGHT * run.height };
    // All runs end at the bottom of the line: beside a run of height 2, one of height 1 starts 24
    // dots down.
    context.drawImage(letters, Math.round(left), height - size.height, size.width, size.height);
    // The exact width is added up and rounded only for drawing, so that errors do not grow from
    // run to run.
    left += run.text.length * run.width * COLUMN_WIDTH;
  }
  return canvas;
}

/** One bit a dot. */
export function drawImage(width: number, height: number, bits: Uint8Array): Canvas {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const image = context.createImageData(width, height);
  // The highest bit of a byte comes first, and rows follow each other without filling bits. Dot 10
  // is the bit of value 32 in byte 1. Where bytes are missing, the dots stay empty.
  for (let at = 0; at < width * height; at++)
    if ((bits[at >> 3] ?? 0) & (128 >> (at & 7))) image.data[at * 4 + 3] = 255;
  context.putImageData(image, 0, 0);
  return canvas;
}

export function drawQrCode(text: string, moduleSize: number): Canvas {
  const [code] = bwipjs.raw({ bcid: 'qrcode', text });
  if (!code || !('pixs' in code)) throw new Error('no QR code');
  const canvas = createCanvas(code.pixx * moduleSize, code.pixy * moduleSize);
  const context = canvas.getContext('2d');
  // The modules come row by row: at 21 to a row, entry 43 is column 1 of row 2, both counted from
  // 0.
  for (const [at, black] of code.pixs.entries())
    if (black)
      context.fillRect((at % code.pixx) * moduleSize, Math.floor(at / code.pixx) * moduleSize, moduleSize, moduleSize);
  return canvas;
}

export function drawBarcode({ text, height, moduleWidth, withText }: Barcode): Canvas {
  const [code] = bwipjs.raw({ bcid: 'code128', text });
  if (!code || !('sbs' in code)) throw new Error('no barcode');
  // The widths belong to bars and gaps in turn, beginning with a bar: 2, 1, 3 becomes two black
  // modules, one white and three black.
  const modules = code.sbs.flatMap((width, at) => Array<boolean>(width).fill(at % 2 === 0));
  // Without text a blank is drawn in its place. It adds no height below.
  const letters = drawLine([{ text: withText ? text : ' ', bold: false, width: 1, height: 1 }]);
  const width = modules.length * moduleWidth;
  // The text may be wider than the bars, so the wider of the two sets the width and both are
  // centred.
  const canvas = createCanvas(Math.max(width, letters.width), height + (withText ? letters.height : 0));
  const context = canvas.getContext('2d');
  const left = (canvas.width - width) / 2;
  for (const [at, black] of modules.entries())
    if (black) context.fillRect(Math.round(left) + at * moduleWidth, 0, moduleWidth, height);
  context.drawImage(letters, Math.round((canvas.width - letters.width) / 2), height);
  return canvas;
}
