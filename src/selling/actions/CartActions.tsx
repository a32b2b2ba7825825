import { useRef } from 'react';
import type { CartPanelProps } from '../panel/CartPanel.tsx';
import { CartTablePicker } from '../tables/CartTablePicker.tsx';
import { ActionsMenu } from './ActionsMenu.tsx';
import { BusinessCustomerPicker } from './BusinessCustomerPicker.tsx';
import { CartDiscountDialog } from './CartDiscountDialog.tsx';
import { CustomerSearchDialog } from './CustomerSearchDialog.tsx';
import { KioskReleaseModal } from './KioskReleaseModal.tsx';
import { ManualEntryDialog } from './ManualEntryDialog.tsx';
import type { OfferedTaxRates } from './manualTaxRates.ts';

/** The dialogs of the cart panel: the actions menu and those that it or the panel opens. */
export type CartActionsView =
  'menu' | 'manualEntry' | 'discount' | 'tables' | 'businessCustomers' | 'customerSearch' | 'kioskRelease';

export interface CartActionsProps
  extends Pick<CartPanelProps, 'onTip' | 'onVoucher' | 'onCreateVoucher' | 'onPunchCardSell' | 'onPunchCardRedeem'> {
  /** What the panel asks to open; null while nothing is open. */
  view: CartActionsView | null;
  onView: (view: CartActionsView | null) => void;
}

/** What can be done to the cart beyond its lines. */
export function CartActions(props: CartActionsProps) {
  const heldTaxRates = useRef<OfferedTaxRates>(null);
  const onClose = () => props.onView(null);
  switch (props.view) {
    case 'menu':
      return <ActionsMenu {...props} />;
    case 'manualEntry':
      return <ManualEntryDialog held={heldTaxRates} onClose={onClose} />;
    case 'discount':
      return <CartDiscountDialog onClose={onClose} />;
    case 'tables':
      return <CartTablePicker onClose={onClose} />;
    case 'businessCustomers':
      return <BusinessCustomerPicker onClose={onClose} />;
    case 'customerSearch':
      return <CustomerSearchDialog onClose={onClose} />;
    case 'kioskRelease':
      return <KioskReleaseModal visible onClose={onClose} />;
    case null:
      return null;
  }
}
