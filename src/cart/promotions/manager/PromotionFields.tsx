/*
 * Draws the inputs for one new promotion and holds none of its data: the host passes the form
 * down, and an edit goes back up through onChange as a complete new form, which the next render
 * shows. The text inputs get their props from one helper, and the pickers and weekday chips share
 * the toggling of lists. Typed text is not checked here; readPromotionForm does that when the host
 * saves.
 */
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import type { MenuCategory } from '../../../shop/products/catalogue.ts';
import { Chips } from '../../../ui/fields/Chips.tsx';
import { Choice } from '../../../ui/fields/Choice.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { Segments } from '../../../ui/fields/Segments.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { VirtualGrid } from '../../../ui/lists/VirtualGrid.tsx';
import { Spinner } from '../../../ui/Spinner.tsx';
import style from './PromotionsManagerModal.module.css';
import type { PromotionForm } from './promotionForm.ts';

/** In the order of the week; the keys are the service's numbers of the days. */
const WEEKDAYS = [
  ['1', 'schedule_day_mon'],
  ['2', 'schedule_day_tue'],
  ['3', 'schedule_day_wed'],
  ['4', 'schedule_day_thu'],
  ['5', 'schedule_day_fri'],
  ['6', 'schedule_day_sat'],
  ['0', 'schedule_day_sun'],
] as const;

/**
 * Gives back a new array in either case, so the one held in the form stays as it was. An added
 * entry goes to the end: weekdays [1, 2] without 1 are [2], and with 1 again [2, 1].
 */
const toggled = <Entry,>(entries: Entry[], entry: Entry): Entry[] =>
  entries.includes(entry) ? entries.filter((each) => each !== entry) : [...entries, entry];

interface PickerProps {
  entries: { id: string; name: string }[];
  chosen: string[];
  /**
   * Gets the whole new list of ids, not just the one that was pressed.
   */
  onChange: (chosen: string[]) => void;
}

function Picker({ entries, chosen, onChange }: PickerProps) {
  const t = useLanguageStore((state) => state.t);
  if (!entries.length) return <Spinner label={t('loading')} />;
  // The height repeats the grid's own numbers: 64 is rowHeight 56 plus gap 8, so 7 entries make 3
  // rows and 192 pixels. Change it together with columns, gap and rowHeight.
  return (
    <div className={style.picker} style={{ height: Math.ceil(entries.length / 3) * 64 }}>
      <VirtualGrid
        items={entries}
        keyOf={({ id }) => id}
        columns={3}
        gap={8}
        rowHeight={56}
        render={({ id, name }) => (
          <Choice
            label={name}
            mark="check"
            chosen={chosen.includes(id)}
            onPress={() => onChange(toggled(chosen, id))}
          />
        )}
      />
    </div>
  );
}

interface Props {
  form: PromotionForm;
  categories: MenuCategory[];
  onChange: (form: PromotionForm) => void;
}

export function PromotionFields({ form, categories, onChange }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Builds on the form of the current render, so one event may call it only once: a second call
  // would start from the same form and drop the fields of the first.
  const set = (fields: Partial<PromotionForm>) => onChange({ ...form, ...fields });
  // Switching the type leaves the typed value alone: "10" is 10 percent before the switch and CHF
  // 10 after it, which is read as 1000 Rappen.
  const isPercentage = form.discountType === 'PERCENTAGE';
  const text = (key: 'name' | 'value' | 'timeFrom' | 'timeTo' | 'validFrom' | 'validUntil', placeholder: string) => ({
    value: form[key],
    placeholder,
    onChange: (value: string) => set({ [key]: value }),
  });
  // Both id lists survive a change of scope, and readPromotionForm sends only the one that fits.
  // Weekdays are strings for the chips and numbers in the form, hence String on the way in and
  // Number on the way out.
  return (
    <>
      <Field label={t('promotion_name')} required>
        <TextInput {...text('name', t('promotion_name'))} />
      </Field>
      <Field label={t('promotion_value')} required>
        <div className={style.pair}>
          <Segments
            items={[
              { key: 'PERCENTAGE', label: t('promotion_type_percent') },
              { key: 'FIXED_AMOUNT', label: t('promotion_type_fixed') },
            ]}
            value={form.discountType}
            onChange={(discountType) => set({ discountType })}
          />
          <span className={style.value}>
            <TextInput {...text('value', isPercentage ? '10' : '2.00')} keyboard="decimal" />
            {isPercentage ? '%' : 'CHF'}
          </span>
        </div>
      </Field>
      <Field label={t('promotion_scope')}>
        <Segments
          items={[
            { key: 'ALL', label: t('promotion_scope_all') },
            { key: 'CATEGORY', label: t('promotion_scope_category') },
            { key: 'PRODUCT', label: t('promotion_scope_product') },
          ]}
          value={form.scope}
          onChange={(scope) => set({ scope })}
        />
        {form.scope === 'CATEGORY' && (
          <Picker entries={categories} chosen={form.categoryIds} onChange={(categoryIds) => set({ categoryIds })} />
        )}
        {form.scope === 'PRODUCT' && (
          <Picker
            entries={categories.flatMap(({ products }) => products ?? []).filter(({ isActive }) => isActive)}
            chosen={form.productIds}
            onChange={(productIds) => set({ productIds })}
          />
        )}
      </Field>
      <Field label={t('promotion_weekdays')} hint={t('promotion_weekdays_hint')}>
        <Chips
          items={WEEKDAYS.map(([key, label]) => ({ key, label: t(label) }))}
          value={form.weekdays.map(String) as (typeof WEEKDAYS)[number][0][]}
          onChange={(day) => set({ weekdays: toggled(form.weekdays, Number(day)) })}
        />
      </Field>
      <Field label={t('promotion_time_window')}>
        <div className={style.pair}>
          <TextInput {...text('timeFrom', t('promotion_time_from'))} />
          <TextInput {...text('timeTo', t('promotion_time_to'))} />
        </div>
      </Field>
      <Field label={`${t('promotion_valid_from')} / ${t('promotion_valid_until')}`}>
        <div className={style.pair}>
          <TextInput {...text('validFrom', '2026-08-01')} />
          <TextInput {...text('validUntil', '2026-08-31')} />
        </div>
      </Field>
    </>
  );
}
