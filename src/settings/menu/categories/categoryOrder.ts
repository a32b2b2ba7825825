import { createStore } from 'zustand';
import { api } from '../../../service/api.ts';
import { tellError } from '../../tellError.ts';
import type { OwnerCategory } from '../ownerMenu.ts';

interface CategoryOrder {
  reordering: boolean;
  /** The order that was last asked for; it shows until the categories are loaded again. */
  asked?: { of: readonly OwnerCategory[]; ids: string[] };
  /** Stays marked, so that the eye finds it again. */
  movedId?: string;
}

/** Moves categories up and down, one move at a time. */
export function createCategoryOrder() {
  const store = createStore<CategoryOrder>(() => ({ reordering: false }));

  return {
    store,
    /** In the order that shows. */
    shown: (categories: readonly OwnerCategory[], asked: CategoryOrder['asked']): readonly OwnerCategory[] =>
      asked?.of === categories
        ? asked.ids.flatMap((wanted) => categories.find(({ id }) => id === wanted) ?? [])
        : categories,

    move: async (
      categories: readonly OwnerCategory[],
      id: string,
      step: -1 | 1,
      onChanged: () => Promise<void>,
    ): Promise<void> => {
      const orderedIds = categories.map((category) => category.id);
      const index = orderedIds.indexOf(id);
      const other = orderedIds[index + step];
      if (index < 0 || !other || store.getState().reordering) return;
      orderedIds[index] = other;
      orderedIds[index + step] = id;
      store.setState({ reordering: true, asked: { of: categories, ids: orderedIds }, movedId: id });
      try {
        await api.put('/owner/categories/reorder', { orderedIds });
      } catch {
        tellError('cat_reorder_failed');
      }
      await onChanged();
      store.setState({ reordering: false });
    },
  };
}
