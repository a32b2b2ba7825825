import { create } from 'zustand';
import { api } from '../../service/api.ts';
import {
  type OwnerCategory,
  type OwnerOptionGroup,
  type OwnerTaxRate,
  readOwnerMenu,
  readOwnerOptionGroups,
  readOwnerTaxRates,
} from './ownerMenu.ts';

interface MenuData {
  categories: OwnerCategory[];
  optionGroups: OwnerOptionGroup[];
  taxRates: OwnerTaxRate[];
  loading: boolean;
  loadFailed: boolean;
  /**
   * Loads all three lists, or none. Never fails. Of several loads only the newest counts, and whoever waits for an older
   * one waits for that: what is changed next goes by what is there.
   */
  loadMenuData: (withSpinner: boolean) => Promise<void>;
}

/**
 * The lists that the menu manager works on, as the service has them. There is one for all its visits: what is still being
 * saved when it closes also shows in the next.
 */
export const useMenuData = create<MenuData>((set) => {
  let newest: Promise<void> | undefined;

  async function load(): Promise<Partial<MenuData>> {
    try {
      const answers = await Promise.all(
        ['/owner/menu', '/owner/option-groups', '/pos/tax-rates'].map((path) => api.get(path)),
      );
      const [menu, groups, rates] = answers.map(({ data }) => data);
      return {
        categories: readOwnerMenu(menu),
        optionGroups: readOwnerOptionGroups(groups),
        taxRates: readOwnerTaxRates(rates),
        loadFailed: false,
      };
    } catch {
      return { loadFailed: true };
    }
  }

  return {
    categories: [],
    optionGroups: [],
    taxRates: [],
    loading: true,
    loadFailed: false,
    loadMenuData: (withSpinner) => {
      if (withSpinner) set({ loading: true });
      const mine: Promise<void> = load().then((outcome) => {
        if (newest !== mine) return newest;
        set({ ...outcome, loading: false });
        return undefined;
      });
      newest = mine;
      return mine;
    },
  };
});
