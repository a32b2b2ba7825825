import { fromBase64, joinBytes } from '../../platform/bytes.ts';
import { bonRenderer } from '../../platform/modules/bonRenderer.ts';
import { getRenderMarks } from '../escposBuilder.ts';
import { RENDER_WIDTH } from './drawnRows.ts';
import { parseForRender } from './parseForRender.ts';

export const isBitmapRendererAvailable = (): boolean => typeof bonRenderer.get()?.renderRows === 'function';

/** The same printout with its texts as images; undefined when there is nothing to draw or no way to. */
export async function renderToEscPos(bytes: Uint8Array): Promise<Uint8Array | undefined> {
  const renderer = bonRenderer.get();
  if (!renderer || !isBitmapRendererAvailable()) return undefined;
  // Whatever does not begin with initialising is for a printer that speaks something else.
  if (bytes[0] !== 27 || bytes[1] !== 64) return undefined;
  const segments = parseForRender(bytes, getRenderMarks(bytes));
  if (!segments?.some(({ kind }) => kind === 'rows')) return undefined;

  const parts: Uint8Array[] = [];
  for (const segment of segments) {
    if (segment.kind === 'raw') {
      parts.push(segment.bytes);
      continue;
    }
    const { base64 } = await renderer.renderRows(JSON.stringify({ width: RENDER_WIDTH, rows: segment.rows }));
    parts.push(fromBase64(base64));
  }
  return joinBytes(parts);
}
