import { Ticket } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { Button } from '../ui/Button.tsx';
import { VoucherModal } from './VoucherModal.tsx';

interface Props {
  /** Money is being taken, or the sale booked. */
  paying: boolean;
  /** A booking was tried and is not through. */
  bookingAttempted: boolean;
  /** Collected legs, a deposit included. */
  splitLegs: number;
  online: boolean;
}

/** Redeems a voucher in the payment dialog. None can be redeemed yet, so nothing has to be locked. */
export function PaymentVoucherButton(_props: Props) {
  const t = useLanguageStore((state) => state.t);
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button icon={Ticket} onPress={() => setOpen(true)}>
        {t('pay_voucher_scan')}
      </Button>
      <VoucherModal visible={open} onClose={() => setOpen(false)} />
    </>
  );
}
