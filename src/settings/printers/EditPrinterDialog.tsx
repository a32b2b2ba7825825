import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { type PrinterConfig, printerLabel, usePrinterStore } from '../../printing/printerStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { CategoryField } from './CategoryField.tsx';
import style from './PrinterDialog.module.css';
import { PrinterDialog } from './PrinterDialog.tsx';
import { PrinterSummary } from './PrinterSummary.tsx';
import type { PrinterCategory } from './printerCategories.ts';

interface Props {
  printer: PrinterConfig;
  categories: PrinterCategory[];
  onClose: () => void;
}

/** The name of a printer and what it prints. */
export function EditPrinterDialog({ printer, categories, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [label, setLabel] = useState(printerLabel(printer));
  const [isReceiptPrinter, setReceiptPrinter] = useState(printer.isReceiptPrinter === true);
  const [categoryIds, setCategoryIds] = useState(printer.categoryIds ?? []);
  const toggleCategory = (id: string) =>
    setCategoryIds(categoryIds.includes(id) ? categoryIds.filter((each) => each !== id) : [...categoryIds, id]);
  const handleSaveEdit = () => {
    const changes = { label: label.trim() || printer.name, categoryIds, isReceiptPrinter };
    usePrinterStore.getState().updatePrinter(printer.id, changes);
    onClose();
    showAlert(t('success'), t('save'));
  };
  return (
    <PrinterDialog title={t('printer_edit')} onClose={onClose}>
      <div className={style.pair}>
        <div>
          <PrinterSummary printer={printer} />
          <Field label={t('printer_label_name')}>
            <TextInput value={label} placeholder={t('printer_label_placeholder')} onChange={setLabel} />
          </Field>
          <Switch label={t('printer_receipt')} checked={isReceiptPrinter} onChange={setReceiptPrinter} />
        </div>
        <div>
          <CategoryField categories={categories} chosen={categoryIds} onToggle={toggleCategory} />
          {categoryIds.length === 0 && <Notice text={t('printer_no_categories')} />}
        </div>
      </div>
      <footer className={style.foot}>
        <Button kind="primary" main wide onPress={handleSaveEdit}>
          {t('save')}
        </Button>
      </footer>
    </PrinterDialog>
  );
}
