import { useRef } from 'react';
import { CartTablePicker } from '../tables/CartTablePicker.tsx';
import { ActionsMenu, type CartActionsProps } from './ActionsMenu.tsx';
import { BusinessCustomerPicker } from './BusinessCustomerPicker.tsx';
import { CartDiscountDialog } from './CartDiscountDialog.tsx';
import { CustomerSearchDialog } from './CustomerSearchDialog.tsx';
import { KioskReleaseModal } from './KioskReleaseModal.tsx';
import { ManualEntryDialog } from './ManualEntryDialog.tsx';
import type { OfferedTaxRates } from './manualTaxRates.ts';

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
