import { Ticket } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { Button } from '../ui/Button.tsx';
import { VoucherModal } from './VoucherModal.tsx';

/** Redeems a voucher in the payment dialog. */
export function PaymentVoucherButton() {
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
