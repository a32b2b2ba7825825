import { useAuthStore } from '../../session/authStore.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { PagerPrompt } from './PagerPrompt.tsx';
import { ReceiptOptionsModal } from './ReceiptOptionsModal.tsx';
import { StampPrompt } from './StampPrompt.tsx';
import { handleGiftReceiptPrint } from './saleGiftReceipt.ts';
import { handleReceiptPrint } from './saleReceipt.ts';
import { handleReceiptDone } from './saleSteps.ts';

/** What follows a sale, in the place of the cart until the next one begins there. */
export function AfterSalePanel() {
  const { sale, step, isPrinting } = useAfterSaleStore();
  const isLocked = useAuthStore((state) => state.isLocked || state.isLocking);
  if (!sale || isLocked) return null;
  const { orderId, changeCents, splitParentId } = sale;
  if (step === 'stamps') return <StampPrompt key={orderId} />;
  if (step === 'pager') return <PagerPrompt key={orderId} />;
  return (
    <ReceiptOptionsModal
      key={orderId}
      orderId={orderId}
      changeCents={changeCents}
      othersPay={splitParentId !== null}
      onPrint={() => void handleReceiptPrint()}
      onGiftPrint={handleGiftReceiptPrint}
      isPrinting={isPrinting}
      onClose={handleReceiptDone}
    />
  );
}
