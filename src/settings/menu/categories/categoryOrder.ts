import { create } from 'zustand';
import { api } from '../../../service/api.ts';
import { tellError } from '../../tellError.ts';
import { fetchOwnerMenu } from '../menuData.ts';
import type { OwnerCategory } from '../ownerMenu.ts';

interface CategoryOrder {
  reordering: boolean;
  /** The order that was last asked for; it shows until the categories are loaded again. */
  asked?: { of: readonly OwnerCategory[]; ids: string[] };
  /** Moves a category up or down, past its neighbour. */
  move: (
    categories: readonly OwnerCategory[],
    id: string,
    step: -1 | 1,
    onChanged: () => Promise<void>,
  ) => Promise<void>;
}

/** All of them in the order in which one has moved past another. */
function movedPast(categories: readonly OwnerCategory[], id: string, other: string, step: -1 | 1): string[] {
  const ids = categories.map((category) => category.id).filter((each) => each !== id);
  const place = ids.indexOf(other);
  if (place < 0) throw new Error('The category beside it is gone.');
  return ids.toSpliced(step === 1 ? place + 1 : place, 0, id);
}

/** In the order that shows. */
export const inOrder = (
  categories: readonly OwnerCategory[],
  asked: CategoryOrder['asked'],
): readonly OwnerCategory[] =>
  asked?.of === categories
    ? asked.ids.flatMap((wanted) => categories.find(({ id }) => id === wanted) ?? [])
    : categories;

/**
 * Moves categories, one move at a time, also when somebody leaves the list meanwhile and comes back: each move sends the
 * whole order, and one made on an old list would undo the one before.
 */
export const useCategoryOrder = create<CategoryOrder>((set, get) => ({
  reordering: false,
  move: async (categories, id, step, onChanged) => {
    const index = categories.findIndex((category) => category.id === id);
    const other = categories[index + step]?.id;
    if (index < 0 || !other || get().reordering) return;
    set({ reordering: true, asked: { of: categories, ids: movedPast(categories, id, other, step) } });
    try {
      // Another register may have changed the order since the list was loaded.
      const orderedIds = movedPast(await fetchOwnerMenu(), id, other, step);
      await api.put('/owner/categories/reorder', { orderedIds });
    } catch {
      tellError('cat_reorder_failed');
    }
    await onChanged();
    set({ reordering: false });
  },
}));
