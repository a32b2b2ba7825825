/*
 * Places the dialogs of the settings side by side, outside the tabs that open them. Three are
 * shown by a flag in the settings store and closed through closeDialog with the name of that flag;
 * NavOrderDialog gets no props.
 */
import { PromotionsManagerModal } from '../cart/promotions/manager/PromotionsManagerModal.tsx';
import { EndShiftModal } from '../shifts/shiftEnd/EndShiftModal.tsx';
import { MenuManagerModal } from './menu/MenuManagerModal.tsx';
import { useSettings } from './settingsStore.ts';
import { NavOrderDialog } from './sidebar/NavOrderDialog.tsx';

/** What the tabs open over the whole screen. */
export function SettingsDialogs() {
  const menuManagerOpen = useSettings((state) => state.menuManagerOpen);
  const promotionsOpen = useSettings((state) => state.promotionsOpen);
  const endShiftOpen = useSettings((state) => state.endShiftOpen);
  const closeDialog = useSettings((state) => state.closeDialog);
  // Closing and logging out end alike here: both only close the dialog.
  const stay = () => closeDialog('endShiftOpen');
  return (
    <>
      <MenuManagerModal visible={menuManagerOpen} onClose={() => closeDialog('menuManagerOpen')} />
      <PromotionsManagerModal visible={promotionsOpen} onClose={() => closeDialog('promotionsOpen')} />
      <NavOrderDialog />
      <EndShiftModal visible={endShiftOpen} onClose={stay} onLoggedOut={stay} />
    </>
  );
}
