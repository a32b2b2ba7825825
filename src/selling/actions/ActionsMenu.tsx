import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { Button } from '../../ui/Button.tsx';
import { Sheet } from '../../ui/dialogs/Sheet.tsx';
import { handleClearCart, handleOpenDrawer, handleSplitBill } from './cartOperations.ts';

/** The dialogs of the cart panel: the actions menu and those that it or the panel opens. */
export type CartActionsView =
  'menu' | 'manualEntry' | 'discount' | 'tables' | 'businessCustomers' | 'customerSearch' | 'kioskRelease';

export interface CartActionsProps {
  onTip: () => void;
  onVoucher: () => void;
  onCreateVoucher: () => void;
  onPunchCardSell: () => void;
  onPunchCardRedeem: () => void;
  /** What the panel asks to open; null while nothing is open. */
  view: CartActionsView | null;
  onView: (view: CartActionsView | null) => void;
}

/** What can be done to the cart. The menu closes before anything else opens. */
export function ActionsMenu({ onView, ...props }: Omit<CartActionsProps, 'view'>) {
  const t = useLanguageStore((state) => state.t);
  const owner = useAuthStore(({ user }) => isOwner(user));
  const entry = (labelKey: string, action: () => unknown, kind?: 'remove') => (
    <Button
      kind={kind ?? 'secondary'}
      onPress={() => {
        onView(null);
        action();
      }}
    >
      {t(labelKey)}
    </Button>
  );
  return (
    <Sheet
      label={t('cart_actions')}
      apart={entry('delete_action', handleClearCart, 'remove')}
      onClose={() => onView(null)}
    >
      {entry('manual_entry', () => onView('manualEntry'))}
      {entry('add_discount', () => onView('discount'))}
      {entry('voucher', props.onVoucher)}
      {entry('punch_card_redeem', props.onPunchCardRedeem)}
      {entry('tip', props.onTip)}
      {entry('business_customer', () => onView('businessCustomers'))}
      {entry('customer_search', () => onView('customerSearch'))}
      {owner && entry('create_voucher', props.onCreateVoucher)}
      {owner && entry('punch_card_sell', props.onPunchCardSell)}
      {entry('kiosk_release_action', () => onView('kioskRelease'))}
      {entry('split_bill', handleSplitBill)}
      {entry('drawer_open_action', handleOpenDrawer)}
    </Sheet>
  );
}
