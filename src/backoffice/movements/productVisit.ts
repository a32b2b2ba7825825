/*
 * Keeps the state of the product dialog: which product is open, its stock in each branch and its
 * movements. Opening starts two independent loads, and each kind has a running number by which
 * late answers are recognised and dropped. A choice of days goes to the store first, because
 * loadProductMovements reads both product and days from there.
 */
import { createStore } from 'zustand';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { productsById } from '../../shop/products/productsById.ts';
import { type LocationStock, readLocationStock, type StockItem } from '../stock/stockItem.ts';
import { chosenDays, confirmTypedDays, type DayRange, newRangeChoice, type RangeChoice } from './dayRange.ts';
import { readMovements, type StockMovement, sumMovements } from './movement.ts';
import { printMovementReport } from './printReport.ts';

interface ProductState {
  /** The product that the dialog shows; null while it is closed. */
  shown: StockItem | null;
  locations: LocationStock[];
  locationsLoading: boolean;
  /** Key of the text that tells why the locations are missing. */
  locationsError: string | null;
  range: RangeChoice;
  movements: StockMovement[];
  movementsLoading: boolean;
  printing: boolean;
}

/** The service tells stock and movements of a product with all its variants: none of them gives its name to the sum. */
function withAllVariants(item: StockItem): StockItem {
  // An item without a variant, or whose product isn't in the menu, keeps its own name. Otherwise a
  // copy gets the product's name, and the given item stays unchanged.
  const product = item.variantId && productsById(useMenuStore.getState().categories).get(item.productId);
  return product ? { ...item, name: product.name } : item;
}

export type ProductVisit = ReturnType<typeof createProductVisit>;

/** One product: how much of it lies where, and how that came about. */
export function createProductVisit() {
  const store = createStore<ProductState>(() => ({
    shown: null,
    locations: [],
    locationsLoading: false,
    locationsError: null,
    range: newRangeChoice('7d'),
    movements: [],
    movementsLoading: false,
    printing: false,
  }));
  const { getState, setState } = store;
  /** Only the newest load of each kind has a say, and none once the dialog is closed. */
  let newest = { locations: 0, movements: 0 };
  /** What the movements were asked for. */
  let asked: DayRange | undefined;

  const prodDates = (): DayRange | null => chosenDays(getState().range);

  async function loadCrossLocationStock({ productId }: StockItem): Promise<void> {
    const number = ++newest.locations;
    // Does nothing once a newer load or the closing has raised the number. If this load is 3 and
    // the dialog closes, the count is 4 and the answer to 3 is dropped.
    const show = (change: Partial<ProductState>) => number === newest.locations && setState(change);
    setState({ locations: [], locationsError: null, locationsLoading: true });
    try {
      const query = new URLSearchParams({ productId });
      const answer = (await api.get(`/pos/wms/stock/cross-location?${query}`)).data;
      show({ locations: readLocationStock(answer) });
    } catch (error) {
      // A 404 is taken to mean that the service doesn't know this request yet, and gets a text of
      // its own.
      show({ locationsError: statusOf(error) === 404 ? 'server_update_required' : 'error' });
    }
    show({ locationsLoading: false });
  }

  async function loadProductMovements(): Promise<void> {
    const { shown } = getState();
    const days = prodDates();
    // Counted up before the check below, so that switching to unconfirmed typed days also drops a
    // load still under way. That load will no longer clear the flag, which is why it is cleared
    // here.
    const number = ++newest.movements;
    if (!shown || !days) return setState({ movementsLoading: false });
    asked = days;
    setState({ movementsLoading: true });
    const query = new URLSearchParams({ ...days, limit: '100', productId: shown.productId });
    // A failed request counts as an empty list, so nothing is thrown and the flag is cleared below
    // either way.
    const movements = await api.get(`/pos/wms/movements?${query}`).then(
      (answer) => readMovements(answer.data),
      () => [],
    );
    if (number === newest.movements) setState({ movements, movementsLoading: false });
  }

  return {
    store,
    open: (item: StockItem) => {
      const shown = withAllVariants(item);
      // Must come before the loads, as the movements are asked for the product in the store. The
      // range starts again at seven days, and the last product's movements are gone at once.
      setState({ shown, range: newRangeChoice('7d'), movements: [] });
      void loadCrossLocationStock(shown);
      void loadProductMovements();
    },
    close: () => {
      // Raising both numbers makes the answers still on their way too old to be shown.
      newest = { locations: newest.locations + 1, movements: newest.movements + 1 };
      setState({ shown: null });
    },
    changeRange: (change: Partial<RangeChoice>) => {
      setState({ range: { ...getState().range, ...change } });
      // Only a chip brings a key; typed text waits for confirmRange.
      if (change.key) void loadProductMovements();
    },
    confirmRange: () => {
      const { range } = getState();
      const custom = confirmTypedDays(range);
      if (!custom) return;
      setState({ range: { ...range, custom } });
      void loadProductMovements();
    },
    printProductHistory: async () => {
      const { shown, printing, range, movements } = getState();
      if (!shown || printing) return;
      setState({ printing: true });
      // The heading names the days that were asked for, not ones worked out anew, which could
      // differ after midnight. The totals are summed from the listed movements, at most the 100
      // requested, so they match the lines on paper.
      await printMovementReport({
        key: range.key,
        days: prodDates() && (asked ?? null),
        filterLabel: shown.name,
        movements,
        totals: sumMovements(movements),
      });
      setState({ printing: false });
    },
  };
}
