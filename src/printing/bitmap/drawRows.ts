import { ESCPOSBuilder } from '../escposBuilder.ts';
import type { DrawnRow } from './drawnRows.ts';
import type { Lettering } from './fitText.ts';
import { type Block, layRow, type Shape } from './layRows.ts';

/** What drawing takes of a canvas, be it the browser's or one without a browser. */
export type Pencil = Pick<
  CanvasRenderingContext2D,
  'font' | 'fillStyle' | 'fillRect' | 'fillText' | 'measureText' | 'setTransform'
> & { getImageData(x: number, y: number, width: number, height: number): { data: Uint8ClampedArray } };

/** Small printers have no room for a taller image. */
export const BAND_HEIGHT = 256;

/** A print head knows no grey: darker dots than this are black. */
const BLACK_BELOW = 150;

/**
 * Each weight is a family of its own, since not every canvas tells the weights of loaded fonts apart. Letters that Arimo
 * lacks come from the device.
 */
function fontOf({ size, bold }: Lettering): string {
  const family = bold ? 'Arimo Bold' : 'Arimo Regular';
  return `${size}px "${family}", "${family} Extended", sans-serif`;
}

/** Blocks in bands that are as tall as may be. They end between two blocks, where a pause of the printer shows least. */
function inBands(blocks: Block[]): { height: number; shapes: Shape[] }[] {
  const bands: { height: number; shapes: Shape[] }[] = [];
  const lowered = (shapes: Shape[], dots: number) => shapes.map((shape) => ({ ...shape, y: shape.y + dots }));
  for (const { height, shapes } of blocks) {
    const last = bands.at(-1);
    if (last && last.height + height <= BAND_HEIGHT) {
      last.shapes.push(...lowered(shapes, last.height));
      last.height += height;
      continue;
    }
    for (let top = 0; top < height; top += BAND_HEIGHT)
      bands.push({ height: Math.min(BAND_HEIGHT, height - top), shapes: lowered(shapes, -top) });
  }
  return bands;
}

function draw(pencil: Pencil, shape: Shape): void {
  pencil.fillStyle = shape.white ? 'white' : 'black';
  if (shape.does === 'box') {
    pencil.fillRect(shape.x, shape.y, shape.width, shape.height);
    return;
  }
  pencil.font = fontOf(shape);
  pencil.setTransform(shape.stretch, 0, 0, 1, shape.x, shape.y);
  pencil.fillText(shape.text, 0, 0);
  pencil.setTransform(1, 0, 0, 1, 0, 0);
}

/** One bit a dot, each row filled up to whole bytes. */
function blackDots(data: Uint8ClampedArray, width: number, height: number): Uint8Array {
  const rowBytes = Math.ceil(width / 8);
  const dots = new Uint8Array(rowBytes * height);
  for (let at = 0; at < width * height; at++) {
    if ((data[at * 4 + 1] ?? 0) >= BLACK_BELOW) continue;
    const x = at % width;
    const byte = ((at - x) / width) * rowBytes + (x >> 3);
    dots[byte] = (dots[byte] ?? 0) | (128 >> (x & 7));
  }
  return dots;
}

/** The commands that print these rows as images. The pencil's canvas is as wide, and as high as a band. */
export function drawRows(rows: DrawnRow[], width: number, pencil: Pencil): Uint8Array {
  const measure = (text: string, lettering: Lettering) => {
    pencil.font = fontOf(lettering);
    return pencil.measureText(text).width;
  };
  const printout = new ESCPOSBuilder();
  for (const { height, shapes } of inBands(rows.flatMap((row) => layRow(row, measure)))) {
    pencil.fillStyle = 'white';
    pencil.fillRect(0, 0, width, height);
    for (const shape of shapes) draw(pencil, shape);
    printout.rasterImage(width, height, blackDots(pencil.getImageData(0, 0, width, height).data, width, height));
  }
  return printout.toBuffer();
}
