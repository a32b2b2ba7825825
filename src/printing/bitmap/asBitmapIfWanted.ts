import type { PrinterConfig } from '../printerStore.ts';
import { builtinIsImin } from '../transports/builtinPrinter.ts';
import { effectiveRenderMode, loadRenderModes } from './renderModes.ts';
import { renderToEscPos } from './renderToEscPos.ts';

/** The job as this printer is to get it. Whatever goes wrong with an image, the text prints. */
export async function asBitmapIfWanted(printer: PrinterConfig, bytes: Uint8Array): Promise<Uint8Array> {
  try {
    const isImin = printer.type === 'sunmi' && (await builtinIsImin());
    if (printer.type === 'sunmi' && !isImin) return bytes;
    await loadRenderModes();
    if (effectiveRenderMode(printer, isImin) !== 'bitmap') return bytes;
    return (await renderToEscPos(bytes)) ?? bytes;
  } catch (error) {
    console.warn('[print] Bild-Druck nicht möglich, drucke Text:', error);
    return bytes;
  }
}
