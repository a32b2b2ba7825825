import { HandCoins } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { usePaymentStore } from '../paying/paymentStore.ts';
import { TipModal } from '../TipModal.tsx';

/** Guests often name the tip only when they see the amount. */
export function SaleTip() {
  const t = useLanguageStore((state) => state.t);
  const paying = usePaymentStore((state) => state.paying);
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button icon={HandCoins} label={t('tip')} disabled={paying} onPress={() => setOpen(true)}>
        <span>{t('tip')}</span>
      </Button>
      <TipModal visible={open} onClose={() => setOpen(false)} />
    </>
  );
}
