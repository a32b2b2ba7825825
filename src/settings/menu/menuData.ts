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

/** The menu as the service has it at this moment. */
export const fetchOwnerMenu = async (): Promise<OwnerCategory[]> => readOwnerMenu((await api.get('/owner/menu')).data);

export const fetchOptionGroups = async (): Promise<OwnerOptionGroup[]> =>
  readOwnerOptionGroups((await api.get('/owner/option-groups')).data);

/**
 * The lists that the menu manager works on, as the service has them. There is one for all its visits: what is still being
 * saved when it closes also shows in the next.
 */
export const useMenuData = create<MenuData>((set) => {
  let newest: Promise<void> | undefined;

  async function load(): Promise<Partial<MenuData>> {
    try {
      const [categories, optionGroups, rates] = await Promise.all([
        fetchOwnerMenu(),
        fetchOptionGroups(),
        api.get('/pos/tax-rates'),
      ]);
      return { categories, optionGroups, taxRates: readOwnerTaxRates(rates.data), loadFailed: false };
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
