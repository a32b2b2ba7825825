import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type PrinterConfig, printerLabel, usePrinterStore } from '../../printing/printerStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import style from './PrinterCard.module.css';
import { printerPlace } from './printerPlace.ts';
import { RenderModeField } from './RenderModeField.tsx';
import { TypeIcon } from './TypeIcon.tsx';

interface Props {
  printer: PrinterConfig;
  /** Resolves when the test has ended, whatever came of it. */
  onTest: (printer: PrinterConfig) => Promise<void>;
  onEdit: (printer: PrinterConfig) => void;
  onDelete: (printer: PrinterConfig) => void;
}

const statusTones = { online: 'success', offline: 'danger', unknown: 'neutral' } as const;

/** One of the register's printers: whether it answers, and what it prints. */
export function PrinterCard({ printer, onTest, onEdit, onDelete }: Props) {
  const t = useLanguageStore((state) => state.t);
  const status = usePrinterStore(({ statuses }) => statuses[printer.id] ?? 'unknown');
  const [testing, setTesting] = useState(false);
  const test = async () => {
    setTesting(true);
    await onTest(printer);
    setTesting(false);
  };
  const { type, isReceiptPrinter } = printer;
  const categoryCount = printer.categoryIds?.length ?? 0;
  return (
    <section className={style.printer} aria-label={printerLabel(printer)}>
      <header>
        <TypeIcon type={type} />
        <h3>{printerLabel(printer)}</h3>
        <Badge tone={statusTones[status]} dot text={t(`printer_status_${status}`)} />
      </header>
      <p className={style.place}>{printerPlace(printer)}</p>
      <p className={style.badges}>
        {isReceiptPrinter && <Badge text={t('printer_receipt')} />}
        {categoryCount > 0 && (
          <Badge text={`${categoryCount} ${t('printer_categories_assigned', { count: categoryCount })}`} />
        )}
        {!isReceiptPrinter && categoryCount === 0 && <Badge text={t('printer_prints_all')} />}
      </p>
      <RenderModeField printer={printer} />
      <footer>
        <Button busy={testing} onPress={test}>
          {t('printer_test')}
        </Button>
        <Button onPress={() => onEdit(printer)}>{t('printer_edit')}</Button>
        <Button kind="remove" onPress={() => onDelete(printer)}>
          {t('delete')}
        </Button>
      </footer>
    </section>
  );
}
