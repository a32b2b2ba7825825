import { createStore } from 'zustand';
import { tellError } from '../../tellError.ts';
import { createEntryWork, type EntryHost } from '../entryWork.ts';
import { fetchOwnerMenu } from '../menuData.ts';
import type { OwnerCategory } from '../ownerMenu.ts';

interface CategoryBody {
  name: string;
  isDrink: boolean;
}

/** The editor of one category, or of a new one. It keeps what was typed while the category is loaded again. */
export function createCategoryEditor(opened: OwnerCategory | null) {
  const draft = createStore<CategoryBody>(() => ({ name: opened?.name ?? '', isDrink: opened?.isDrink ?? false }));
  const {
    store: work,
    save,
    remove,
  } = createEntryWork('/owner/categories', {
    opened,
    readAll: fetchOwnerMenu,
    bodyOf: ({ name, isDrink }: OwnerCategory): CategoryBody => ({ name, isDrink }),
  });
  return {
    draft,
    work,
    type: (typed: Partial<CategoryBody>): void => draft.setState(typed),

    handleSave: async (category: OwnerCategory | null, host: EntryHost): Promise<void> => {
      const { name, isDrink } = draft.getState();
      if (!name.trim()) return tellError('cat_name_required');
      return save(category?.id ?? null, { name: name.trim(), isDrink }, host);
    },
    handleDelete: ({ id, name, products: { length: count } }: OwnerCategory, host: EntryHost): void => {
      const textKey = count ? 'cat_delete_confirm_with_products' : 'cat_delete_confirm';
      remove(id, { titleKey: 'cat_delete', textKey, name, count }, host);
    },
  };
}
