import { LayoutList, Package } from 'lucide-react';
import { useMemo, useState } from 'react';
import { type Translate, useLanguageStore } from '../../../i18n/languageStore.ts';
import { CURRENCY } from '../../../money.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { Button } from '../../../ui/Button.tsx';
import { EmptyState } from '../../../ui/lists/EmptyState.tsx';
import { EntryRow } from '../EntryRow.tsx';
import { ListAndEditor } from '../ListAndEditor.tsx';
import {
  isTempDisabled,
  type OwnerCategory,
  type OwnerOptionGroup,
  type OwnerProduct,
  type OwnerTaxRate,
} from '../ownerMenu.ts';
import { centsToStr } from '../priceText.ts';
import { useShownEntry } from '../useShownEntry.ts';
import { rulesOf } from './availabilitySchedule.ts';
import { ProductEditPanel } from './ProductEditPanel.tsx';

interface Props {
  categories: OwnerCategory[];
  optionGroups: OwnerOptionGroup[];
  taxRates: OwnerTaxRate[];
  onChanged: () => Promise<void>;
  /** Without a category there is no place for a product. */
  onNewCategory: () => void;
}

export function ProductsTab({ categories, optionGroups, taxRates, onChanged, onNewCategory }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [searchText, setSearchText] = useState('');
  const all = useMemo(() => categories.flatMap(({ products }) => products), [categories]);
  const wanted = searchText.trim().toLowerCase();
  const isSearched = !!wanted;
  // Of thousands it takes longer to make these than to look through them.
  const texts = useMemo(
    () => (isSearched ? all.map(({ name, categoryName }) => `${name}\n${categoryName}`.toLowerCase()) : []),
    [all, isSearched],
  );
  const found = useMemo(
    () => (wanted ? all.filter((_, at) => texts[at]?.includes(wanted)) : all),
    [all, texts, wanted],
  );
  const { entry, editorKey, turn, select, startNew, onStored, onDeleted } = useShownEntry(all);
  return (
    <ListAndEditor
      search={{ label: t('menu_manager_search_products'), text: searchText, onChange: setSearchText }}
      newLabel={t('menu_manager_new_product')}
      onNew={startNew}
      entries={found}
      keyOf={({ id }) => id}
      renderRow={(product) => (
        <EntryRow
          title={product.name}
          detail={product.categoryName}
          amount={`${CURRENCY} ${centsToStr(product.basePriceCents)}`}
          badges={badgesOf(product, t)}
          selected={product.id === editorKey}
          onPress={() => select(product.id)}
        />
      )}
      chosen={editorKey}
      icon={Package}
      emptyText={t('menu_manager_no_products')}
      hint={t('menu_manager_select_product_hint')}
      editor={
        editorKey === 'new' && !categories.length ? (
          <EmptyState
            icon={LayoutList}
            title={t('cat_none')}
            action={
              <Button kind="primary" main onPress={onNewCategory}>
                {t('cat_new')}
              </Button>
            }
          />
        ) : (
          editorKey && (
            <ProductEditPanel
              key={`${editorKey} ${turn}`}
              product={entry}
              {...{ categories, optionGroups, taxRates, onChanged, onStored, onDeleted }}
            />
          )
        )
      }
    />
  );
}

const badgesOf = (product: OwnerProduct, t: Translate) => (
  <>
    {!product.isActive && <Badge tone="danger" text={t('menu_manager_badge_inactive')} />}
    {isTempDisabled(product) && <Badge tone="warning" text={t('menu_manager_badge_temp_disabled')} />}
    {rulesOf(product.availabilitySchedule).length > 0 && <Badge text={t('menu_manager_badge_schedule')} />}
  </>
);
