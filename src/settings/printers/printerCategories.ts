import { listIn, textOf, withIds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import type { Slice } from '../slice.ts';

export interface PrinterCategory {
  id: string;
  name: string;
}

/** The menu categories that a kitchen printer can print. */
export interface PrinterCategories {
  categories: PrinterCategory[];
  loadCategories: () => Promise<void>;
}

export const printerCategories: Slice<PrinterCategories> = (set) => ({
  categories: [],
  loadCategories: async () => {
    try {
      const { data } = await api.get('/pos/categories');
      const categories = withIds<PrinterCategory>(listIn(data, 'categories'));
      set({ categories: categories.map(({ id, name }) => ({ id, name: textOf(name) })) });
    } catch {
      // Printers keep the categories that they have.
    }
  },
});
