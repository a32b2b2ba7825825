/*
 * Draws the categories as large squares with picture, name and product count, four to a row. A
 * press hands the category to the parent, which decides what to show next; no selection is kept or
 * marked here.
 */
import { memo } from 'react';
import type { MenuCategory } from '../../shop/products/catalogue.ts';
import { pictureAddress } from '../../shop/products/pictureAddress.ts';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { Picture } from '../../ui/Picture.tsx';
import style from './CategorySquares.module.css';

interface Props {
  /**
   * Those with isActive false are left out; one without the flag is still shown.
   */
  categories: readonly MenuCategory[];
  onSelect: (category: MenuCategory) => void;
}

/**
 * The memo compares by identity, so a new array or a new handler from the parent draws all of it
 * again.
 */
export const CategorySquares = memo(function CategorySquares({ categories, onSelect }: Props) {
  return (
    <div className={style.squares}>
      <VirtualGrid
        items={categories.filter(({ isActive }) => isActive !== false)}
        keyOf={({ id }) => id}
        columns={4}
        stretchLastRow
        gap={12}
        rowHeight={168}
        render={(category) => (
          <button type="button" className={style.square} aria-label={category.name} onClick={() => onSelect(category)}>
            <Picture src={pictureAddress(category.imageUrl)} />
            <span className={style.text}>
              <span className={style.name}>{category.name}</span>
              <small>{category.products?.length ?? 0}</small>
            </span>
          </button>
        )}
      />
    </div>
  );
});
