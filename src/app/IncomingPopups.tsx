import { CallerPopup } from '../contacts/callers/CallerPopup.tsx';
import { CustomerCancelPopup } from '../orders/cancellations/CustomerCancelPopup.tsx';
import { KitchenReadyPopup } from '../orders/kitchenReady/KitchenReadyPopup.tsx';
import { OrderOverlay } from '../orders/popup/OrderOverlay.tsx';
import { OpensByItself } from '../ui/OpensByItself.tsx';

/** What guests, callers and the kitchen have to say, over whichever screen is open. */
export const IncomingPopups = ({ onNavigateToPOS }: { onNavigateToPOS: () => void }) => (
  <>
    <OrderOverlay />
    <CustomerCancelPopup />
    <OpensByItself>
      <KitchenReadyPopup />
    </OpensByItself>
    <OpensByItself>
      <CallerPopup onNavigateToPOS={onNavigateToPOS} />
    </OpensByItself>
  </>
);
