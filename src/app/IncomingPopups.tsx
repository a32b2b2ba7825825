import { CallerPopup } from '../contacts/callers/CallerPopup.tsx';
import { CustomerCancelPopup } from '../orders/cancellations/CustomerCancelPopup.tsx';
import { KitchenReadyPopup } from '../orders/kitchenReady/KitchenReadyPopup.tsx';
import { OrderOverlay } from '../orders/popup/OrderOverlay.tsx';
import { useAfterSaleStore } from '../payment/afterSale/afterSaleStore.ts';
import { useSellingStore } from '../selling/sellingStore.ts';
import { OpensByItself } from '../ui/OpensByItself.tsx';

/** What guests, callers and the kitchen have to say, over whichever screen is open. */
export function IncomingPopups({ onNavigateToPOS }: { onNavigateToPOS: () => void }) {
  const isSelling = useSellingStore(({ opening }) => opening !== null);
  const showsChange = useAfterSaleStore(({ sale }) => sale !== null) && isSelling;
  return (
    <>
      <OrderOverlay />
      <CustomerCancelPopup />
      <OpensByItself>
        <KitchenReadyPopup />
      </OpensByItself>
      <OpensByItself>
        <CallerPopup belowChange={showsChange} onNavigateToPOS={onNavigateToPOS} />
      </OpensByItself>
    </>
  );
}
