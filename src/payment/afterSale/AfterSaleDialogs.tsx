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
