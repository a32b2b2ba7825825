import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import {
  effectiveRenderMode,
  loadRenderModes,
  type RenderMode,
  setRenderMode,
} from '../../printing/bitmap/renderModes.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import type { PrinterConfig } from '../../printing/printerStore.ts';
import { Field } from '../../ui/fields/Field.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';

const RENDER_MODES = ['bitmap', 'text'] as const;

/** How the printer prints now; null when it leaves no choice. */
async function currentMode(printer: PrinterConfig): Promise<RenderMode | null> {
  await loadRenderModes();
  if (printer.type !== 'sunmi') return effectiveRenderMode(printer, false);
  return (await PrinterManager.builtinIsImin()) ? effectiveRenderMode(printer, true) : null;
}

/** As images in the register's own letters, or as text in those of the printer. */
export function RenderModeField({ printer }: { printer: PrinterConfig }) {
  const t = useLanguageStore((state) => state.t);
  const [mode, setMode] = useState<RenderMode | null>(null);
  useEffect(() => {
    let isCurrent = true;
    void currentMode(printer).then((found) => {
      if (isCurrent) setMode(found);
    });
    return () => {
      isCurrent = false;
    };
  }, [printer]);
  if (!mode) return null;
  const choose = (chosen: RenderMode) => {
    setMode(chosen);
    void setRenderMode(printer.id, chosen);
  };
  return (
    <Field label={t('printer_render_mode')}>
      <Segments
        items={RENDER_MODES.map((key) => ({ key, label: t(`printer_render_${key}`) }))}
        value={mode}
        onChange={choose}
      />
    </Field>
  );
}
