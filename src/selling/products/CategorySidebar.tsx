/*
 * Draws the column of categories with their product counts, headed by an entry for all products.
 * The entries are built from the categories alone, while names and the current mark are worked out
 * as each row is drawn. A press hands the category to the parent, or null for all products, and
 * the parent answers with a new selectedId. During a break the whole column is inert.
 */
import { memo, useMemo } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { BESTSELLERS_CATEGORY_ID, type MenuCategory } from '../../shop/products/catalogue.ts';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { useOnBreak } from '../CoveredInBreak.tsx';
import style from './CategorySidebar.module.css';

interface Props {
  categories: readonly MenuCategory[];
  /** Null: all products. */
  selectedId: string | null;
  /**
   * Null stands for all products, as in selectedId. Keep the function the same between drawings,
   * or memo has no effect.
   */
  onSelect: (category: MenuCategory | null) => void;
}

/**
 * A category without a product list counts as 0.
 */
const countOf = ({ products }: MenuCategory): number => products?.length ?? 0;

export const CategorySidebar = memo(function CategorySidebar({ categories, selectedId, onSelect }: Props) {
  const t = useLanguageStore((state) => state.t);
  const entries = useMemo(() => {
    // Best sellers stand in their own category too.
    const own = categories.filter(({ id }) => id !== BESTSELLERS_CATEGORY_ID);
    // With 3 best sellers and categories of 10 and 5 products this gives 15, not 18. Its null
    // category is what marks it as current when selectedId is null.
    const all = { id: '__all__', category: null, count: own.reduce((sum, each) => sum + countOf(each), 0) };
    return [all, ...categories.map((category) => ({ id: category.id, category, count: countOf(category) }))];
  }, [categories]);
  return (
    <nav className={style.sidebar} inert={useOnBreak()} aria-label={t('categories_header')}>
      <h2>{t('categories_header')}</h2>
      <VirtualGrid
        items={entries}
        keyOf={({ id }) => id}
        gap={2}
        rowHeight={56}
        render={({ category, count }) => {
          // Translated here and not in the entries, which do not depend on the language and would
          // keep the old words after a switch.
          const name = category?.name ?? t('all_products');
          return (
            <button
              type="button"
              className={style.category}
              aria-label={name}
              aria-current={selectedId === (category?.id ?? null)}
              onClick={() => onSelect(category)}
            >
              <span>{name}</span>
              <small>{count}</small>
            </button>
          );
        }}
      />
    </nav>
  );
});
