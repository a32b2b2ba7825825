import type { PrinterConfig } from '../../printing/printerStore.ts';
import style from './PrinterDialog.module.css';
import { TypeIcon } from './TypeIcon.tsx';

/** Which printer this is about. */
export function PrinterSummary({ printer: { type, name, label, address } }: { printer: PrinterConfig }) {
  return (
    <div className={style.summary}>
      <TypeIcon type={type} />
      <span>
        <strong>{name || label}</strong>
        <small>
          {type.toUpperCase()} · {address}
        </small>
      </span>
    </div>
  );
}
