import { useBusinessMode } from '../../shop/businessMode.ts';
import { useNavConfigStore } from './navConfigStore.ts';
import { NAV_ITEMS } from './navItems.ts';
import { isNavKeyAvailable, resolveEffectiveHidden, resolveNavOrder } from './navRules.ts';

const keys = NAV_ITEMS.map(({ key }) => key);

/** The sidebar as somebody sets it: only what a business of this mode can use. */
export function useNavSettings() {
  const { mode } = useBusinessMode();
  const { order, hidden, hiddenTouched, setOrder, setHidden } = useNavConfigStore();
  const isAvailable = (key: string) => isNavKeyAvailable(key, mode);
  const navOrder = resolveNavOrder(order, keys).filter(isAvailable);
  const hiddenHere = hidden.filter(isAvailable);
  return {
    isAvailable,
    navOrder,
    effectiveHidden: resolveEffectiveHidden(hidden, hiddenTouched, mode),
    /** Nobody has ever hidden or shown an entry here: it is as the business mode has it. */
    isDefault: !hiddenTouched,
    moveNavItem: (index: number, delta: -1 | 1) => {
      const [moved, other] = [navOrder[index], navOrder[index + delta]];
      if (moved && other) void setOrder(navOrder.with(index, other).with(index + delta, moved));
    },
    resetOrder: () => void setOrder([]),
    showNavItem: (key: string, on: boolean) =>
      void setHidden(on ? hiddenHere.filter((each) => each !== key) : [...new Set([...hiddenHere, key])]),
  };
}
