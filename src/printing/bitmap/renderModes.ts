import { storedTable } from '../../platform/storedValues.ts';
import type { PrinterConfig } from '../printerStore.ts';

/** Whether a printer gets its jobs as text, in its own letters, or as images that the register draws. */
export type RenderMode = 'text' | 'bitmap';

const readMode = (value: unknown): RenderMode | undefined =>
  value === 'text' || value === 'bitmap' ? value : undefined;

/** Only what was chosen by hand, by printer id. */
const openTable = () => storedTable('printer_render_modes_v1', readMode);

let modes = openTable();
let reading: Promise<unknown> | undefined;

/** Everybody waits for the one read; after a failure the next one tries again. */
export async function loadRenderModes(): Promise<void> {
  reading ??= modes.read().catch(() => {
    reading = undefined;
  });
  await reading;
}

export async function setRenderMode(printerId: string, mode: RenderMode): Promise<void> {
  await modes.change((others) => ({ ...others, [printerId]: mode }));
}

export const getChosenRenderMode = (printerId: string): RenderMode | undefined => modes.current()[printerId];

/** Images where the way to the printer is fast enough for them. */
export function defaultRenderMode({ type }: PrinterConfig, builtinIsImin: boolean): RenderMode {
  if (type === 'sunmi') return builtinIsImin ? 'bitmap' : 'text';
  return type === 'network' || type === 'usb' ? 'bitmap' : 'text';
}

export const effectiveRenderMode = (printer: PrinterConfig, builtinIsImin: boolean): RenderMode =>
  getChosenRenderMode(printer.id) ?? defaultRenderMode(printer, builtinIsImin);

/** Forgets the table; the next use reads it again. */
export function resetRenderModes(): void {
  modes = openTable();
  reading = undefined;
}
