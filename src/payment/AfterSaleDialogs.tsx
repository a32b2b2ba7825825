import { PagerPrompt } from './afterSale/PagerPrompt.tsx';
import { ReceiptOptionsModal } from './afterSale/ReceiptOptionsModal.tsx';
import { StampPrompt } from './afterSale/StampPrompt.tsx';
import { handleReceiptPrint } from './afterSale/saleReceipt.ts';
import { handleReceiptDone } from './afterSale/saleSteps.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';

/** The dialogs that follow a sale, over the selling screen, one at a time. */
export function AfterSaleDialogs() {
  const { stampPrompt, pagerPrompt, receiptOrderId, sale } = useAfterSaleStore();
  return (
    <>
      {stampPrompt && <StampPrompt />}
      {pagerPrompt && <PagerPrompt />}
      {receiptOrderId && (
        <ReceiptOptionsModal
          orderId={receiptOrderId}
          changeCents={sale?.changeCents}
          onPrint={handleReceiptPrint}
          onClose={handleReceiptDone}
        />
      )}
    </>
  );
}
