import clsx from 'clsx';
import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { isExternalTerminalType, isOnlineDepositType } from '../shop/paymentType.ts';
import { Dialog } from '../ui/dialogs/Dialog.tsx';
import { Switch } from '../ui/fields/Switch.tsx';
import { Hint } from '../ui/Hint.tsx';
import { CustomerCardDialog } from './customerCard/CustomerCardDialog.tsx';
import { useCustomerCardStore } from './customerCard/customerCardPayment.ts';
import { CashEntry } from './dialog/CashEntry.tsx';
import { DepositBox } from './dialog/DepositBox.tsx';
import { DueBox } from './dialog/DueBox.tsx';
import { LoadedOrder } from './dialog/LoadedOrder.tsx';
import { NextStep } from './dialog/NextStep.tsx';
import { PaidParts } from './dialog/PaidParts.tsx';
import { PaymentState } from './dialog/PaymentState.tsx';
import { PaymentTypes } from './dialog/PaymentTypes.tsx';
import { SaleVoucher } from './dialog/SaleVoucher.tsx';
import style from './PaymentModal.module.css';
import { openPayment, watchPayment } from './paying/openPayment.ts';
import { type PaymentOwner, usePaymentAmounts, usePaymentStore } from './paying/paymentStore.ts';
import { requestClose } from './paying/requestClose.ts';
import { toggleSplitMode } from './paying/splitLegs.ts';
import { PointsDialog } from './points/PointsDialog.tsx';
import { usePointsStore } from './points/pointsPayment.ts';
import { RecyclerOverlay } from './recycler/RecyclerOverlay.tsx';

function PaymentDialog() {
  const t = useLanguageStore((state) => state.t);
  const { selectedType, isSplitMode, isCharging } = usePaymentStore();
  const { openCents, pointsCoverAll } = usePaymentAmounts();
  const isExternal = isExternalTerminalType(selectedType);
  const takesPart = openCents > 0 && !isOnlineDepositType(selectedType);
  const takesAmount = isSplitMode ? takesPart : selectedType?.isCash === true && !isExternal && !pointsCoverAll;
  return (
    <Dialog title={t('checkout')} size="payment" onClose={requestClose}>
      <div className={style.sides}>
        <div className={clsx(style.left, isCharging && style.working)}>
          <DueBox />
          <div className={style.scroll}>
            <LoadedOrder />
            <SaleVoucher />
            <DepositBox />
            <PaymentTypes />
            {!isExternal && <Switch label={t('split_payment')} checked={isSplitMode} onChange={toggleSplitMode} />}
            {isSplitMode && openCents > 0 && (
              <div className={style.hint}>
                <Hint text={t('split_leg_hint')} />
              </div>
            )}
          </div>
          {isSplitMode && <PaidParts />}
          <NextStep />
        </div>
        <div className={clsx(style.right, isCharging && takesAmount && style.working)}>
          {takesAmount ? <CashEntry /> : <PaymentState />}
        </div>
      </div>
      <RecyclerOverlay />
    </Dialog>
  );
}

interface Props extends PaymentOwner {
  visible: boolean;
}

/** The payment of the sale in the cart. */
export function PaymentModal({ visible, onClose, onSuccess }: Props) {
  const open = useEffectEvent(() => openPayment({ onClose, onSuccess }));
  useEffect(watchPayment, []);
  useLayoutEffect(() => (visible ? open() : undefined), [visible]);
  const isOpen = usePaymentStore((state) => state.visible);
  const asksForCard = useCustomerCardStore(({ visit }) => visit !== null);
  const asksForPoints = usePointsStore(({ visit }) => visit !== null);
  return (
    isOpen && (
      <>
        <PaymentDialog />
        {asksForCard && <CustomerCardDialog />}
        {asksForPoints && <PointsDialog />}
      </>
    )
  );
}
