import clsx from 'clsx';
import { Ticket, X } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './PaymentVoucherButton.module.css';
import { mayRedeemVoucher, showVoucherRefusal } from './redeemVoucher.ts';
import { VoucherModal } from './VoucherModal.tsx';
import { paymentVoucherLockReason } from './voucherRules.ts';

interface Props {
  /** Money is being taken, or the sale booked. */
  paying: boolean;
  /** A booking was tried and is not through. */
  bookingAttempted: boolean;
  /** The booking was refused because of the voucher, so nothing was booked, and the guest may have another one. */
  voucherRefused: boolean;
  /** Collected legs, a deposit included. */
  splitLegs: number;
  online: boolean;
  onRemoved: () => void;
  /** Another key beside it. */
  children: ReactNode;
}

const lockReasonOf = (props: Omit<Props, 'onRemoved' | 'children'>, cardCharged: boolean): string | null => {
  const { paying, voucherRefused, ...payment } = props;
  const bookingAttempted = payment.bookingAttempted && !voucherRefused;
  return paymentVoucherLockReason({ ...payment, bookingAttempted, terminalBusy: paying, booking: paying, cardCharged });
};

/** The voucher of the sale that is being paid. */
export function PaymentVoucherButton(props: Props) {
  const t = useLanguageStore((state) => state.t);
  const [open, setOpen] = useState(false);
  const { voucherCode, getDiscountCents, chargedCard } = useCartStore();
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const lockReason = () => lockReasonOf(latest.current, useCartStore.getState().chargedCard !== null);

  function remove() {
    const reason = lockReason();
    const { voucherRefused, paying } = latest.current;
    if (reason && reason !== 'pay_voucher_offline' && (paying || !voucherRefused)) return showVoucherRefusal(reason);
    const { setDiscount, recomputePromotions } = useCartStore.getState();
    setDiscount(null);
    // The open dialog holds the prices, and the voucher has kept promotions off.
    recomputePromotions({ force: true });
    latest.current.onRemoved();
  }

  function scan() {
    const reason = lockReason();
    if (reason) showVoucherRefusal(reason);
    else if (mayRedeemVoucher()) setOpen(true);
  }

  const discountCents = getDiscountCents();
  return (
    <div className={style.voucher}>
      {voucherCode && discountCents > 0 && (
        <p className={style.applied}>
          <Ticket />
          <span>{t('pay_voucher_applied', { code: voucherCode })}</span>
          <strong>{`-${formatChf(discountCents)}`}</strong>
          <IconButton
            icon={X}
            label={`${t('voucher')} ${t('remove')}`}
            quiet
            disabled={props.paying}
            onPress={remove}
          />
        </p>
      )}
      <div className={style.keys}>
        <span className={clsx(lockReasonOf(props, chargedCard !== null) && style.locked)}>
          <Button icon={Ticket} label={t('pay_voucher_scan')} disabled={props.paying} onPress={scan}>
            <span>{t('pay_voucher_scan')}</span>
          </Button>
        </span>
        {props.children}
      </div>
      <VoucherModal visible={open} onClose={() => setOpen(false)} applyLockReason={lockReason} />
    </div>
  );
}
