import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showToast } from '../../platform/notices.ts';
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

const settingsOf = (printer: PrinterConfig) => ({
  label: printerLabel(printer),
  isReceiptPrinter: printer.isReceiptPrinter === true,
  categoryIds: printer.categoryIds ?? [],
});

/** The name of a printer and what it prints. */
export function EditPrinterDialog({ printer, categories, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [shown] = useState(() => settingsOf(printer));
  const [{ label, isReceiptPrinter, categoryIds }, setTyped] = useState(shown);
  const type = (change: Partial<typeof shown>) => setTyped((typed) => ({ ...typed, ...change }));
  const toggleCategory = (id: string) =>
    type({ categoryIds: categoryIds.includes(id) ? categoryIds.filter((each) => each !== id) : [...categoryIds, id] });
  const handleSaveEdit = () => {
    const changes = {
      ...(label !== shown.label && { label: label.trim() || printer.name }),
      ...(categoryIds !== shown.categoryIds && { categoryIds }),
      ...(isReceiptPrinter !== shown.isReceiptPrinter && { isReceiptPrinter }),
    };
    // What nobody has touched here may have been changed at another register.
    if (Object.keys(changes).length) usePrinterStore.getState().updatePrinter(printer.id, changes);
    onClose();
    showToast(t('saved'));
  };
  return (
    <PrinterDialog title={t('printer_edit')} onClose={onClose}>
      <div className={style.pair}>
        <div>
          <PrinterSummary printer={printer} />
          <Field label={t('printer_label_name')}>
            <TextInput
              value={label}
              placeholder={t('printer_label_placeholder')}
              onChange={(text) => type({ label: text })}
            />
          </Field>
          <Switch
            label={t('printer_receipt')}
            checked={isReceiptPrinter}
            onChange={(isOn) => type({ isReceiptPrinter: isOn })}
          />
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
