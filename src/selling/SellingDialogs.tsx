import { CreatePunchCardModal } from '../loyalty/punchCards/CreatePunchCardModal.tsx';
import { PunchCardRedeemModal } from '../loyalty/punchCards/PunchCardRedeemModal.tsx';
import { CreateVoucherModal } from '../loyalty/vouchers/CreateVoucherModal.tsx';
import { VoucherModal } from '../loyalty/vouchers/VoucherModal.tsx';
import { handlePaymentSuccess } from '../payment/afterSale/saleSteps.ts';
import { PaymentModal } from '../payment/PaymentModal.tsx';
import type { SaleSuccessInfo } from '../payment/saleSuccess.ts';
import { TipModal } from '../payment/TipModal.tsx';
import { ReservedTable } from '../tables/reservations/atTable/ReservedTable.tsx';
import { endCheckout } from './checkoutGate.ts';
import { CustomItemModal } from './entry/CustomItemModal.tsx';
import { MeasuredQtyModal } from './entry/MeasuredQtyModal.tsx';
import { OpenPriceModal } from './entry/OpenPriceModal.tsx';
import {
  handleAddFromOptions,
  handleMeasuredQtyConfirm,
  handleOpenPriceConfirm,
  writeLineCourse,
} from './entry/productSelection.ts';
import { ProductOptionsModal } from './options/ProductOptionsModal.tsx';
import { ProductInfoModal } from './products/ProductInfoModal.tsx';
import { SplitRound } from './SplitRound.tsx';
import { useSellingStore } from './sellingStore.ts';

const closeCartDialog = () => useSellingStore.setState({ cartDialog: null });

function finishPayment(orderId: string, info: SaleSuccessInfo): void {
  endCheckout();
  handlePaymentSuccess(orderId, info);
}

/** Every dialog of a sale. They stay open whatever the selling screen shows under them. */
export function SellingDialogs() {
  const { checkout, cartDialog, optionsTarget, openPriceTarget, measuredTarget, infoProduct } = useSellingStore();
  const edited = optionsTarget?.edited;
  const ofCart = (dialog: typeof cartDialog) => ({ visible: cartDialog === dialog, onClose: closeCartDialog });
  return (
    <>
      {openPriceTarget && (
        <OpenPriceModal
          product={openPriceTarget.product}
          onConfirm={handleOpenPriceConfirm}
          onClose={() => useSellingStore.setState({ openPriceTarget: null })}
        />
      )}
      {measuredTarget && (
        <MeasuredQtyModal
          {...measuredTarget}
          onConfirm={handleMeasuredQtyConfirm}
          onClose={() => useSellingStore.setState({ measuredTarget: null })}
        />
      )}
      {optionsTarget && (
        <ProductOptionsModal
          product={optionsTarget.product}
          editItem={edited}
          initialNote={optionsTarget.note}
          initialVariant={optionsTarget.variant}
          onAdd={handleAddFromOptions}
          onCourseOnly={(course) => edited && writeLineCourse(edited, course)}
          onClose={() => useSellingStore.setState({ optionsTarget: null })}
        />
      )}
      {infoProduct && (
        <ProductInfoModal product={infoProduct} onClose={() => useSellingStore.setState({ infoProduct: null })} />
      )}
      {cartDialog === 'customItem' && <CustomItemModal onClose={closeCartDialog} />}
      <TipModal {...ofCart('tip')} />
      <VoucherModal {...ofCart('voucher')} />
      <CreateVoucherModal {...ofCart('createVoucher')} />
      <CreatePunchCardModal {...ofCart('punchCardSale')} />
      <PunchCardRedeemModal {...ofCart('punchCardRedeem')} />
      <PaymentModal visible={checkout === 'paying'} onClose={endCheckout} onSuccess={finishPayment} />
      <ReservedTable />
      <SplitRound />
    </>
  );
}
