import { useEffect } from 'react';
import { SplitBillDialog } from '../tickets/split/SplitBillDialog.tsx';
import { askNextGuest, endSplitRound, useSplitRound } from '../tickets/split/splitRound.ts';
import { handleCheckout } from './checkoutGate.ts';
import { useSellingStore } from './sellingStore.ts';

/** Takes each guest of a shared bill to the payment, and then asks the next one what he pays. */
export function SplitRound() {
  const { isPaying, rest } = useSplitRound();
  const isOpen = useSellingStore(({ opening }) => opening !== null);
  useEffect(() => {
    if (!isPaying || !isOpen) return;
    endSplitRound();
    void handleCheckout();
  }, [isPaying, isOpen]);
  useEffect(() => {
    if (rest && !isOpen) endSplitRound(); // staff have gone to another screen
  }, [rest, isOpen]);
  return (
    rest && (
      <SplitBillDialog
        key={rest.ticketSavedAt}
        ticket={rest}
        table={rest.tableNumber || undefined}
        goesOn
        onClose={endSplitRound}
        onOutdated={() => void askNextGuest(rest.id)}
        onLoaded={() => {}}
      />
    )
  );
}
