import { useDeferredValue, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { useMenuStore } from '../../../shop/products/menuStore.ts';
import { Chips } from '../../../ui/fields/Chips.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { EntryEditor, Section } from '../EntryEditor.tsx';
import type { EntryHost } from '../entryWork.ts';
import type { OwnerCategory, OwnerOptionGroup, OwnerProduct, OwnerTaxRate } from '../ownerMenu.ts';
import { PauseSection } from './PauseSection.tsx';
import style from './ProductEditPanel.module.css';
import { ProductGroups } from './ProductGroups.tsx';
import { createProductEditor } from './productEditor.ts';
import { ScheduleEditor } from './ScheduleEditor.tsx';

interface Props extends EntryHost {
  /** Null for a new one. */
  product: OwnerProduct | null;
  categories: OwnerCategory[];
  optionGroups: OwnerOptionGroup[];
  taxRates: OwnerTaxRate[];
}

const PRICES = [
  { field: 'basePrice', labelKey: 'menu_manager_price_base' },
  { field: 'posPrice', labelKey: 'menu_manager_price_pos' },
  { field: 'salePrice', labelKey: 'menu_manager_price_sale' },
] as const;

/** The till sells each variant at a price of its own. */
const hasVariants = ({ categories }: Pick<ReturnType<typeof useMenuStore.getState>, 'categories'>, id: string) =>
  categories.some(({ products }) => products?.some((sold) => sold.id === id && !!sold.variants?.length));

/** What changes during service stands first, what is set once below. */
export function ProductEditPanel({ product, categories, optionGroups, taxRates, ...host }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [editor] = useState(() => createProductEditor(product));
  const { draft } = useStore(editor.store);
  const { type } = editor;
  const isPricedByVariant = useMenuStore((menu) => !!product && hasVariants(menu, product.id));
  const showsAll = useDeferredValue(true, false);
  return (
    <EntryEditor
      title={product ? product.name : t('menu_manager_new_product')}
      work={editor.work}
      onSave={() => void editor.handleSave(product, host)}
      remove={
        product
          ? { label: t('menu_manager_delete_product'), onPress: () => editor.handleDelete(product, host) }
          : undefined
      }
    >
      <section className={style.basics} aria-label={t('menu_manager_section_basics')}>
        <Field label={t('menu_manager_product_name')}>
          <TextInput
            value={draft.name}
            placeholder={t('menu_manager_product_name')}
            onChange={(name) => type({ name })}
          />
        </Field>
        <div className={style.prices}>
          {PRICES.map(({ field, labelKey }) => (
            <Field
              key={field}
              label={t(labelKey)}
              hint={field === 'basePrice' && isPricedByVariant && t('menu_manager_price_of_variants')}
            >
              <TextInput
                value={draft[field]}
                placeholder={field === 'basePrice' ? '0.00' : t('menu_manager_price_optional')}
                keyboard="decimal"
                typedOver
                disabled={field === 'basePrice' && isPricedByVariant}
                onChange={(price) => type({ [field]: price })}
              />
            </Field>
          ))}
        </div>
      </section>
      {product && <PauseSection product={product} editor={editor} host={host} />}
      <Section title={t('menu_manager_section_category')}>
        <Chips
          items={categories.map(({ id, name }) => ({ key: id, label: name }))}
          value={draft.categoryId}
          onChange={(categoryId) => type({ categoryId })}
          wrap
        />
      </Section>
      {showsAll && <SetOnce {...{ product, taxRates, optionGroups, editor, host }} />}
    </EntryEditor>
  );
}

interface SetOnceProps extends Pick<Props, 'product' | 'taxRates' | 'optionGroups'> {
  editor: ReturnType<typeof createProductEditor>;
  host: EntryHost;
}

/** Mostly out of sight, so it comes right after what is not. */
function SetOnce({ product, taxRates, optionGroups, editor, host }: SetOnceProps) {
  const t = useLanguageStore((state) => state.t);
  const { draft } = useStore(editor.store);
  const { type } = editor;
  return (
    <>
      <Section title={t('menu_manager_section_tax')}>
        {taxRates.length ? (
          <Chips
            items={taxRates.map(({ id, name, rate }) => ({ key: id, label: `${name} (${rate}%)` }))}
            value={draft.taxRateId}
            onChange={(id) => type({ taxRateId: id === draft.taxRateId ? '' : id })}
            wrap
          />
        ) : (
          <p>—</p>
        )}
      </Section>
      {product && (
        <>
          <Section title={t('menu_manager_section_schedule')}>
            <Switch
              label={t('menu_manager_schedule_toggle')}
              checked={draft.hasSchedule}
              onChange={(hasSchedule) => type({ hasSchedule })}
            />
            {draft.hasSchedule && (
              <ScheduleEditor rows={draft.scheduleRows} onChange={(scheduleRows) => type({ scheduleRows })} />
            )}
          </Section>
          <ProductGroups product={product} optionGroups={optionGroups} editor={editor} host={host} />
        </>
      )}
    </>
  );
}
