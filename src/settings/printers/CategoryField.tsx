import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Chips } from '../../ui/fields/Chips.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import style from './CategoryField.module.css';
import type { PrinterCategory } from './printerCategories.ts';

interface Props {
  categories: PrinterCategory[];
  /** Their ids. */
  chosen: string[];
  onToggle: (id: string) => void;
}

/** The menu categories whose lines a printer prints for the kitchen. */
export function CategoryField({ categories, chosen, onToggle }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <Field label={t('printer_categories')}>
      <p className={style.hint}>{t('printer_categories_hint')}</p>
      <Chips
        wrap
        items={categories.map(({ id, name }) => ({ key: id, label: name }))}
        value={chosen}
        onChange={onToggle}
      />
    </Field>
  );
}
