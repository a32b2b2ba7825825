import { ComingSoon } from '../../ui/ComingSoon.tsx';
import type { CartPanelProps } from './CartPanel.tsx';

/** The dialogs of the cart panel: the actions menu and those that also open from elsewhere in the panel. */
export type CartActionsView = 'menu' | 'manualEntry' | 'discount' | 'tables';

interface Props
  extends Pick<CartPanelProps, 'onTip' | 'onVoucher' | 'onCreateVoucher' | 'onPunchCardSell' | 'onPunchCardRedeem'> {
  /** What the panel asks to open; null while nothing is open. */
  view: CartActionsView | null;
  onView: (view: CartActionsView | null) => void;
}

const TITLE_KEYS: Readonly<Record<CartActionsView, string>> = {
  menu: 'cart_actions',
  manualEntry: 'manual_entry',
  discount: 'add_discount',
  tables: 'select_table',
};

/** What can be done to the cart beyond its lines. Not built yet. */
export const CartActions = ({ view, onView }: Props) => (
  <ComingSoon visible={view !== null} titleKey={TITLE_KEYS[view ?? 'menu']} onClose={() => onView(null)} />
);
