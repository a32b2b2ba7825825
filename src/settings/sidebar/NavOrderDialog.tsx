/*
 * Joins the sidebar's order, the settings store's navOrderOpen flag and the modal that shows the
 * rows.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useSettings } from '../settingsStore.ts';
import { NavOrderModal } from './NavOrderModal.tsx';
import { NAV_ITEMS } from './navItems.ts';
import { useNavSettings } from './useNavSettings.ts';

/** The order of this register's own sidebar. */
export function NavOrderDialog() {
  const t = useLanguageStore((state) => state.t);
  const visible = useSettings((state) => state.navOrderOpen);
  const closeDialog = useSettings((state) => state.closeDialog);
  const { navOrder, moveNavItem, resetOrder } = useNavSettings();
  const entries = navOrder.map((key) => {
    // An unknown key keeps its row, with the key as label and no icon. Leaving it out would shift
    // the indexes that the modal hands back to moveNavItem.
    const item = NAV_ITEMS.find((each) => each.key === key);
    return { key, label: item ? t(item.labelKey) : key, Icon: item?.Icon };
  });
  return (
    <NavOrderModal
      visible={visible}
      onClose={() => closeDialog('navOrderOpen')}
      entries={entries}
      onMove={moveNavItem}
      onReset={resetOrder}
    />
  );
}
