/*
 * Draws a sheet in two layers: the print on a transparent ground, and the paper on which it is
 * then laid. Each band first becomes a piece of dots, or nothing if it is an empty line. The
 * heights of the pieces are added up to size the canvas, and the same heights then place them one
 * below the other. Only when all are drawn does the print get its colour.
 */
import { type Canvas, createCanvas } from '@napi-rs/canvas';
import { drawBarcode, drawImage, drawLine, drawQrCode, PRINT_WIDTH } from './dots.ts';
import type { Band, Sheet } from './paper.ts';

/** 80 mm. */
const PAPER_WIDTH = 640;
const LINE_HEIGHT = 30;
/** The paper between the print head and the knife has come out before anything prints on it. */
const KNIFE_DISTANCE = 90;

const PAPER = ['#f1efe9', '#fbfaf6', '#fdfcf9', '#f8f6f1', '#eeece5'];
const INK = '#2c2a31';
/** How far and how strongly the heat of a dot spreads. */
const HEAT = [
  [1, 0, 0.18],
  [0, 1, 0.18],
  [0, 0, 0.88],
] as const;

/**
 * A band without runs has nothing to draw, and drawLine needs at least one. It still takes up a
 * line of paper.
 */
function drawBand({ shows }: Band): Canvas | undefined {
  if (Array.isArray(shows)) return shows.length > 0 ? drawLine(shows) : undefined;
  if (shows.does === 'image') return drawImage(shows.width, shows.height, shows.dots);
  return shows.does === 'qrCode' ? drawQrCode(shows.text, shows.moduleSize) : drawBarcode(shows);
}

/** Draws the printed paper as it lies in the hand, as a PNG picture. */
export function drawSheet({ bands }: Sheet): Promise<Buffer> {
  const pieces = bands.map((band) => ({
    side: band.side,
    dots: drawBand(band),
    isImage: 'does' in band.shows && band.shows.does === 'image',
  }));
  // An image takes just its own height, so images that follow each other join without a gap. Other
  // bands take at least 30 dots: letters 24 high leave 6 below them.
  const heightOf = ({ dots, isImage }: (typeof pieces)[number]) =>
    isImage && dots ? dots.height : Math.max(LINE_HEIGHT, dots?.height ?? 0);
  const height = pieces.reduce((sum, piece) => sum + heightOf(piece), KNIFE_DISTANCE);

  const print = createCanvas(PAPER_WIDTH, height);
  const ink = print.getContext('2d');
  let top = KNIFE_DISTANCE;
  for (const piece of pieces) {
    const { side, dots } = piece;
    // The share of the free width that goes to the left of the piece. A centred one of 200 dots
    // has 376 free and starts at 188, to which the paper's margin of 32 is added.
    const left = { left: 0, center: 0.5, right: 1 }[side] * (PRINT_WIDTH - (dots?.width ?? 0));
    if (dots) ink.drawImage(dots, (PAPER_WIDTH - PRINT_WIDTH) / 2 + Math.round(left), top);
    top += heightOf(piece);
  }
  // From here on, filling keeps the opacity of what is there and replaces its colour, so the
  // rectangle colours the dots and not the ground.
  ink.globalCompositeOperation = 'source-in';
  ink.fillStyle = INK;
  ink.fillRect(0, 0, PAPER_WIDTH, height);

  const sheet = createCanvas(PAPER_WIDTH, height);
  const paper = sheet.getContext('2d');
  const curl = paper.createLinearGradient(0, 0, PAPER_WIDTH, 0);
  // The five colours stand at 0, 0.25, 0.5, 0.75 and 1 of the width.
  for (const [at, colour] of PAPER.entries()) curl.addColorStop(at / (PAPER.length - 1), colour);
  paper.fillStyle = curl;
  paper.fillRect(0, 0, PAPER_WIDTH, height);
  // The print is laid on three times, faintly one dot to the right and one dot down, and last
  // strongly in its place.
  for (const [right, down, strength] of HEAT) {
    paper.globalAlpha = strength;
    paper.drawImage(print, right, down);
  }
  return sheet.encode('png');
}
