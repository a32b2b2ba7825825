import { Plus, Printer } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { useSettings } from '../settingsStore.ts';
import { AddPrinterWizard } from '../wizard/AddPrinterWizard.tsx';
import { EditPrinterDialog } from './EditPrinterDialog.tsx';
import { PrinterCard } from './PrinterCard.tsx';
import style from './PrinterListCard.module.css';
import { handleDeletePrinter, handleTestPrint } from './printerActions.ts';

/** The register's printers, and the way to another one. */
export function PrinterListCard() {
  const t = useLanguageStore((state) => state.t);
  const printers = usePrinterStore((state) => state.printers);
  const categories = useSettings((state) => state.categories);
  const [isAdding, setAdding] = useState(false);
  const [editing, openEditPrinter] = useState<PrinterConfig | null>(null);
  return (
    <Card
      title={t('printer_management')}
      icon={Printer}
      wide
      {...(printers.length > 0 && {
        note: `${printers.length} ${t('printer_configured', { count: printers.length })}`,
      })}
      action={
        <Button icon={Plus} onPress={() => setAdding(true)}>
          {t('printer_add_title')}
        </Button>
      }
    >
      {printers.length === 0 ? (
        <EmptyState icon={Printer} title={t('printer_none')} />
      ) : (
        <>
          <div className={style.printers}>
            {printers.map((printer) => (
              <PrinterCard
                key={printer.id}
                printer={printer}
                onTest={handleTestPrint}
                onEdit={openEditPrinter}
                onDelete={handleDeletePrinter}
              />
            ))}
          </div>
          <p className={style.hint}>{t('printer_render_hint')}</p>
        </>
      )}
      <AddPrinterWizard visible={isAdding} categories={categories} onClose={() => setAdding(false)} />
      {editing && <EditPrinterDialog printer={editing} categories={categories} onClose={() => openEditPrinter(null)} />}
    </Card>
  );
}
