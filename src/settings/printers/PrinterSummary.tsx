import type { PrinterConfig } from '../../printing/printerStore.ts';
import style from './PrinterDialog.module.css';
import { printerPlace } from './printerPlace.ts';
import { TypeIcon } from './TypeIcon.tsx';

/** Which printer this is about. */
export function PrinterSummary({ printer }: { printer: PrinterConfig }) {
  return (
    <div className={style.summary}>
      <TypeIcon type={printer.type} />
      <span>
        <strong>{printer.name || printer.label}</strong>
        <small>{printerPlace(printer)}</small>
      </span>
    </div>
  );
}
