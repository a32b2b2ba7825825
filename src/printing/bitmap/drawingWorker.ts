/*
 * Answers each message, a printout's rows as JSON under an id, with the printer commands in base64
 * or with an error under the same id. The first message loads the fonts and creates the canvas,
 * and later ones share both.
 */
import regular from '@fontsource/arimo/files/arimo-latin-400-normal.woff2?url';
import bold from '@fontsource/arimo/files/arimo-latin-700-normal.woff2?url';
import regularExtended from '@fontsource/arimo/files/arimo-latin-ext-400-normal.woff2?url';
import boldExtended from '@fontsource/arimo/files/arimo-latin-ext-700-normal.woff2?url';
import { toBase64 } from '../../platform/bytes.ts';
import { type DrawnRow, RENDER_WIDTH } from './drawnRows.ts';
import { BAND_HEIGHT, drawRows, type Pencil } from './drawRows.ts';

// Draws printouts beside the page, so that they hold up no tap.

const { fonts } = globalThis as unknown as { fonts: FontFaceSet };

async function takeUpPencil(): Promise<Pencil> {
  // These names must match the families that fontOf in drawRows.ts asks for, or the canvas falls
  // back to another font.
  const faces = Object.entries({
    'Arimo Regular': regular,
    'Arimo Regular Extended': regularExtended,
    'Arimo Bold': bold,
    'Arimo Bold Extended': boldExtended,
  }).map(([family, url]) => new FontFace(family, `url(${url})`));
  for (const face of await Promise.all(faces.map((face) => face.load()))) fonts.add(face);
  const context = new OffscreenCanvas(RENDER_WIDTH, BAND_HEIGHT).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('no canvas');
  return context;
}

/**
 * Holds the promise, so that messages arriving while the fonts load wait for the same pencil.
 */
let pencil: Promise<Pencil> | undefined;

addEventListener('message', async ({ data: { id, json } }: MessageEvent<{ id: number; json: string }>) => {
  try {
    pencil ??= takeUpPencil();
    const { width, rows }: { width: number; rows: DrawnRow[] } = JSON.parse(json);
    // drawRows runs without a pause once the pencil is there, so two printouts never mix on the
    // one canvas.
    postMessage({ id, base64: toBase64(drawRows(rows, width, await pencil)) });
  } catch (error) {
    // A failed load would otherwise be the answer to every later message; now the next one tries
    // again.
    pencil = undefined;
    postMessage({ id, error: String(error) });
  }
});
