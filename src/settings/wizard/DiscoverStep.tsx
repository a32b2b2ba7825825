/*
 * Shows the search for printers and what it found. The store runs the search; this component only
 * reads searching, sweep and found, and a tap passes the printer to pickFound, which leads on to
 * the configuration.
 */
import { ChevronRight, Printer } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { FoundPrinter } from '../../printing/printerStore.ts';
import { Button } from '../../ui/Button.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import frame from '../printers/PrinterDialog.module.css';
import { TypeIcon } from '../printers/TypeIcon.tsx';
import style from './AddPrinterWizard.module.css';
import type { PrinterWizard } from './printerWizard.ts';

/**
 * An empty vendor counts as none here, so the name takes its place.
 */
const titleOf = ({ vendor, name }: FoundPrinter): string => vendor || name;
const detailOf = (printer: FoundPrinter): string =>
  [printer.model !== titleOf(printer) && printer.model, printer.address].filter(Boolean).join(' · ');

export function DiscoverStep({ wizard }: { wizard: PrinterWizard }) {
  const t = useLanguageStore((state) => state.t);
  const { searching, sweep, found, pickFound, onChooseConnection } = wizard;
  // Nothing found can be said only once the search is over; a failed search ends here as well,
  // after its alert. Manual entry then becomes the primary button, while during a search it is not
  // offered at all.
  const isEmpty = !searching && found.length === 0;
  return (
    <>
      <div className={style.body}>
        <h3>{t('printer_step2_title')}</h3>
        {searching && <Spinner large label={sweep ? t('printer_sweep_progress', sweep) : t('printer_searching')} />}
        {isEmpty && <EmptyState icon={Printer} title={t('printer_step2_none')} hint={t('printer_step2_none_hint')} />}
        {found.length > 0 && (
          <>
            <p className={style.muted}>{t('printers_found', { count: found.length })}</p>
            <ul className={style.found}>
              {found.map((printer) => (
                <li key={printer.address}>
                  <button type="button" onClick={() => pickFound(printer)}>
                    <TypeIcon type={printer.type} />
                    <span>
                      <strong>{titleOf(printer)}</strong>
                      <small>{detailOf(printer)}</small>
                    </span>
                    <ChevronRight />
                  </button>
                </li>
              ))}
            </ul>
          </>
        )}
      </div>
      <footer className={frame.foot}>
        {!searching && (
          <Button kind={isEmpty ? 'primary' : 'quiet'} main wide onPress={() => void onChooseConnection('manual')}>
            {t('printer_conn_manual')}
          </Button>
        )}
      </footer>
    </>
  );
}
