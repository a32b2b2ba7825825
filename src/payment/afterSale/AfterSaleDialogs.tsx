import { useAuthStore } from '../../session/authStore.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { PagerPrompt } from './PagerPrompt.tsx';
import { ReceiptOptionsModal } from './ReceiptOptionsModal.tsx';
import { StampPrompt } from './StampPrompt.tsx';
import { handleGiftReceiptPrint } from './saleGiftReceipt.ts';
import { handleReceiptPrint } from './saleReceipt.ts';
import { handleReceiptDone } from './saleSteps.ts';

/** The dialogs that follow a sale, over the selling screen, one at a time. */
export function AfterSaleDialogs() {
  const { stampPrompt, pagerPrompt, receiptOrderId, sale, isPrinting } = useAfterSaleStore();
  // A sale that a terminal completes on a locked register waits with them: they would lie above the lock.
  const isLocked = useAuthStore((state) => state.isLocked || state.isLocking);
  if (isLocked) return null;
  return (
    <>
      {stampPrompt && <StampPrompt />}
      {pagerPrompt && <PagerPrompt />}
      {receiptOrderId && (
        <ReceiptOptionsModal
          orderId={receiptOrderId}
          changeCents={sale?.changeCents}
          onPrint={handleReceiptPrint}
          onGiftPrint={handleGiftReceiptPrint}
          isPrinting={isPrinting}
          onClose={handleReceiptDone}
        />
      )}
    </>
  );
}
