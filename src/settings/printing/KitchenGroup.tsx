import { useLanguageStore } from '../../i18n/languageStore.ts';
import { kitchenPrintersOf } from '../../printing/kitchen/kitchenPrinters.ts';
import { getKitchenSplitMode, KITCHEN_SPLIT_MODES } from '../../printing/kitchen/kitchenSplit.ts';
import { printerLabel, usePrinterStore } from '../../printing/printerStore.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { KITCHEN_ALLERGENS_MODES } from '../../shop/products/declarations.ts';
import { Field } from '../../ui/fields/Field.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { useSettings } from '../settingsStore.ts';
import { PrintGroup } from './PrintGroup.tsx';
import style from './PrintSettingsCard.module.css';
import { PrintToggle } from './PrintToggle.tsx';

const ALLERGENS_TEXTS = {
  hint: 'kitchen_allergens_hint_mode',
  always: 'kitchen_allergens_always',
  never: 'kitchen_allergens_never',
};

export function KitchenGroup() {
  const t = useLanguageStore((state) => state.t);
  const { allergensMode, changeAllergensMode } = useSettings((state) => state);
  return (
    <PrintGroup groupKey="kitchen" title={t('print_group_kitchen')}>
      <CoursePrintNote />
      <KitchenSplit />
      <PrintToggle name="kitchenGroupNames" textKey="print_group_names_kitchen" />
      <Field label={t('kitchen_allergens_title')} hint={t('kitchen_allergens_hint')}>
        <Segments
          items={KITCHEN_ALLERGENS_MODES.map((key) => ({ key, label: t(ALLERGENS_TEXTS[key]) }))}
          value={allergensMode}
          onChange={changeAllergensMode}
        />
      </Field>
    </PrintGroup>
  );
}

/** The location prints each course by itself: that is set up elsewhere. */
function CoursePrintNote() {
  const t = useLanguageStore((state) => state.t);
  const { coursePrintSplit, coursesEnabled } = useFeaturesStore(({ features }) => features);
  if (!coursePrintSplit) return null;
  return (
    <p className={style.note}>
      <strong>{t('course_print_split_title')}</strong>
      {t('course_print_split_hint')}
      {!coursesEnabled && <strong>{t('course_print_split_needs_courses')}</strong>}
    </p>
  );
}

/** One bon for all, or one for each position or piece, as each kitchen works. */
function KitchenSplit() {
  const t = useLanguageStore((state) => state.t);
  const printers = usePrinterStore((state) => state.printers);
  useSettings(({ splitRefresh }) => splitRefresh);
  const change = useSettings(({ changeSplitMode }) => changeSplitMode);
  const kitchenPrinters = kitchenPrintersOf(printers);
  return (
    <section className={style.split}>
      <h3>{t('kitchen_split_title')}</h3>
      <p>{t(kitchenPrinters.length > 0 ? 'kitchen_split_hint' : 'kitchen_split_no_printer')}</p>
      {kitchenPrinters.map((printer) => (
        <Field key={printer.id} label={printerLabel(printer)}>
          <Segments
            items={KITCHEN_SPLIT_MODES.map((key) => ({ key, label: t(`kitchen_split_${key}`) }))}
            value={getKitchenSplitMode(printer.id)}
            onChange={(mode) => void change(printer.id, mode)}
          />
        </Field>
      ))}
    </section>
  );
}
